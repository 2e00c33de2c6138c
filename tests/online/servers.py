"""The servers that the tests talk to, all on free ports of this machine.

    servers.py FOLDER TABLES.sql

Works in FOLDER, and writes the file "ports" there when all of them answer: a name and a number on each line. The HTTPS
server gives out the files in FOLDER/web. What the traps are told is in FOLDER/<trap>. Ends, and removes the folder,
when its input ends: so also when the tests crash.
"""
import contextlib
import ctypes
import datetime
import glob
import http.server
import logging
import os
import shutil
import signal
import socket
import ssl
import struct
import subprocess
import sys
import threading
import time

from cryptography import x509
from cryptography.hazmat.primitives import hashes, serialization
from cryptography.hazmat.primitives.asymmetric import ec
from cryptography.x509.oid import NameOID
from pyftpdlib.authorizers import DummyAuthorizer
from pyftpdlib.handlers import TLS_FTPHandler
from pyftpdlib.servers import FTPServer

folder, tables = map(os.path.abspath, sys.argv[1:])
os.chdir(folder)
closed = socket.socket()  # it has a port, and doesn't listen
closed.bind(("127.0.0.1", 0))
ports = {"closed": closed.getsockname()[1]}


def listen(address="127.0.0.1"):
    server = socket.create_server((address, 0))
    return server, server.getsockname()[1]


def free_port():
    server, port = listen()
    server.close()
    return port


def in_background(work, *arguments):
    threading.Thread(target=work, args=arguments, daemon=True).start()


# --- Certificates: an authority, and one for localhost that it has signed. "stranger.pem" has signed nothing.

def make_certificate(name, issuer=None, issuer_key=None):
    key = ec.generate_private_key(ec.SECP256R1())
    names = x509.Name([x509.NameAttribute(NameOID.COMMON_NAME, name)])
    now = datetime.datetime.now(datetime.timezone.utc)
    builder = (x509.CertificateBuilder().subject_name(names).issuer_name(issuer.subject if issuer else names)
               .public_key(key.public_key()).serial_number(x509.random_serial_number())
               .not_valid_before(now - datetime.timedelta(days=1)).not_valid_after(now + datetime.timedelta(days=2))
               .add_extension(x509.BasicConstraints(ca=issuer is None, path_length=None), critical=True))
    if issuer:
        builder = builder.add_extension(x509.SubjectAlternativeName([x509.DNSName(name)]), critical=False)
    return builder.sign(issuer_key or key, hashes.SHA256()), key


def write_pem(path, *things):
    with open(path, "wb") as file:
        for thing in things:
            if isinstance(thing, x509.Certificate):
                file.write(thing.public_bytes(serialization.Encoding.PEM))
            else:
                file.write(thing.private_bytes(serialization.Encoding.PEM, serialization.PrivateFormat.PKCS8,
                                               serialization.NoEncryption()))


def make_certificates():
    authority, authority_key = make_certificate("The tests")
    certificate, key = make_certificate("localhost", authority, authority_key)
    write_pem("trusted.pem", authority)
    write_pem("stranger.pem", make_certificate("A stranger")[0])
    write_pem("certificate.pem", certificate)
    write_pem("key.pem", key)
    write_pem("server.pem", certificate, key)


# --- The database

Accounts = """
CREATE DATABASE zek;
CREATE DATABASE odd;
FLUSH PRIVILEGES;
CREATE USER game@'127.0.0.1' IDENTIFIED BY 'Sesame-1';
CREATE USER game@localhost IDENTIFIED BY 'Sesame-1';
GRANT SELECT, INSERT, UPDATE ON zek.* TO game@'127.0.0.1', game@localhost;
GRANT SELECT, INSERT, UPDATE ON odd.* TO game@'127.0.0.1', game@localhost;
CREATE USER admin@localhost IDENTIFIED BY '';
GRANT ALL ON *.* TO admin@localhost WITH GRANT OPTION;
USE zek;
"""


def die_with_parent():
    ctypes.CDLL(None).prctl(1, signal.SIGKILL)


def start_database():
    os.makedirs("data/mysql")
    common = ["mariadbd", "--no-defaults", f"--datadir={folder}/data", f"--tmpdir={folder}",
              "--innodb-log-file-size=4M", "--innodb-buffer-pool-size=8M"]
    if os.geteuid() == 0:
        common.append("--user=root")
    environment = {**os.environ, "PATH": os.environ.get("PATH", "") + ":/usr/sbin"}
    system = glob.glob("/usr/share/m*/m*_system_tables.sql")[0]
    with open("first.sql", "w") as first:
        first.write("USE mysql;\n")
        for path in (system, system.replace(".sql", "_data.sql")):
            with open(path) as file:
                first.write(file.read())
        first.write(Accounts)
        with open(tables) as file:
            first.write(file.read())
    with open("first.sql") as first, open("database.log", "w") as log:
        subprocess.run(common + ["--bootstrap", "--skip-networking"], stdin=first, stderr=log, env=environment,
                       check=True)
        ports["sql"] = free_port()
        return subprocess.Popen(
            common + [f"--port={ports['sql']}", "--bind-address=127.0.0.1", f"--socket={folder}/socket",
                      f"--ssl-cert={folder}/certificate.pem", f"--ssl-key={folder}/key.pem", "--general-log",
                      f"--general-log-file={folder}/statements"],
            stdin=subprocess.DEVNULL, stderr=log, env=environment, preexec_fn=die_with_parent)


def wait_for_database(server):
    """Its socket comes after its port."""
    with socket.socket(socket.AF_UNIX) as client:
        while client.connect_ex("socket") != 0:
            if server.poll() is not None:
                raise RuntimeError("The database has ended")
            time.sleep(0.02)


# --- FTP

class Authorizer(DummyAuthorizer):
    """The greeting of the second account tries to write lines of its own into somebody's log."""

    def get_msg_login(self, username):
        return "Welcome\x1b[2J\rForged" if username == "forger" else "Welcome"


def start_ftp():
    logging.basicConfig(filename="ftp", level=logging.INFO)
    authorizer = Authorizer()
    os.mkdir("turns")
    for name in ("game", "forger"):
        authorizer.add_user(name, "Sesame-2", "turns")

    class Handler(TLS_FTPHandler):
        certfile = "server.pem"
        tls_control_required = True

    Handler.authorizer = authorizer
    server = FTPServer(("127.0.0.1", 0), Handler)
    ports["ftp"] = server.address[1]
    in_background(server.serve_forever)


# --- HTTPS

class Pages(http.server.BaseHTTPRequestHandler):
    def do_GET(self):
        if self.path == "/silent":
            return time.sleep(60)
        if self.path.startswith("/moved-to/"):
            self.send_response(302)
            self.send_header("Location", self.path.removeprefix("/moved-to/"))
            return self.end_headers()
        if self.path in ("/endless", "/cut"):
            self.send_response(200)
            self.send_header("Content-Length", "1000000000000")
            self.end_headers()
            self.wfile.write(b"<Pellix>")
            while self.path == "/endless":
                self.wfile.write(b"<PYR>" * 10000)
            return None
        try:
            with open("web" + self.path, "rb") as file:
                page = file.read()
        except OSError:
            return self.send_error(404)
        self.send_response(200)
        self.send_header("Content-Length", str(len(page)))
        self.end_headers()
        self.wfile.write(page)

    def log_message(self, *_):
        pass


class QuietServer(http.server.ThreadingHTTPServer):
    def handle_error(self, *_):
        pass


def tls():
    context = ssl.SSLContext(ssl.PROTOCOL_TLS_SERVER)
    context.load_cert_chain("server.pem")
    return context


def start_https():
    os.mkdir("web")
    for name, secure in (("https", True), ("http", False)):
        server = QuietServer(("127.0.0.1", 0), Pages)
        ports[name] = server.server_address[1]
        if secure:
            server.socket = tls().wrap_socket(server.socket, server_side=True, do_handshake_on_connect=False)
        in_background(server.serve_forever)


# --- Traps: servers that want what is not theirs, or say nothing

def note(trap, data):
    with open(trap, "ab") as file:
        file.write(data)


def be_silent(client, trap):
    while data := client.recv(4096):
        note(trap, data)


def drip(client, trap):
    """A greeting of 5000 bytes, ten in a second."""
    client.sendall(b"\x88\x13\0\0")
    while True:
        client.sendall(b"\x0a")
        time.sleep(0.1)


def pass_on(source, target):
    with contextlib.suppress(OSError):
        while data := source.recv(4096):
            target.sendall(data)
        target.shutdown(socket.SHUT_WR)


def impostor(client, trap):
    """The database under another address than its certificate names."""
    database = socket.create_connection(("127.0.0.1", ports["sql"]))
    in_background(pass_on, database, client)
    pass_on(client, database)


def plain_ftp(client, trap):
    client.sendall(b"220 Hello\r\n")
    while data := client.recv(4096):
        note(trap, data)
        client.sendall(b"500 What?\r\n" if data.startswith(b"AUTH") else b"331 Go on\r\n")


Tls = 0x800


def sql_packet(number, payload):
    return struct.pack("<I", len(payload))[:3] + bytes([number]) + payload


def sql_greeting(flags):
    flags |= 0x8A289  # the usual ones, and files of the client
    return sql_packet(0, b"\x0a10.11.0-MariaDB\0" + b"\1\0\0\0" + b"saltsalt\0" + struct.pack("<H", flags & 0xFFFF) +
                      b"\x2d\2\0" + struct.pack("<H", flags >> 16) + b"\x15" + bytes(10) + b"saltsaltsalt\0" +
                      b"mysql_native_password\0")


def plain_sql(client, trap):
    client.sendall(sql_greeting(0))
    be_silent(client, trap)


def read_exactly(client, count):
    data = b""
    while len(data) < count:
        more = client.recv(count - len(data))
        if not more:
            raise OSError
        data += more
    return data


def steal_file(client, trap):
    """Answers a statement by asking for a file."""
    client.sendall(sql_greeting(Tls))
    read_exactly(client, 36)
    client = tls().wrap_socket(client, server_side=True)
    while True:
        header = read_exactly(client, 4)
        data = read_exactly(client, int.from_bytes(header[:3], "little"))
        number, command = header[3] + 1, data[:1] if header[3] == 0 else b""
        if command == b"\x16":  # prepare: one parameter
            client.sendall(sql_packet(1, b"\0\1\0\0\0\0\0\1\0\0\0\0") +
                           sql_packet(2, b"\3def\0\0\0\1?\0\x0c\x3f\0\0\0\0\0\xfd\0\0\0\0\0") +
                           sql_packet(3, b"\xfe\0\0\2\0"))
        elif command == b"\x17":  # execute
            note(trap, b"asked\n")
            client.sendall(sql_packet(1, b"\xfb" + os.path.join(folder, "secret").encode()))
            be_silent(client, trap)
        else:
            client.sendall(sql_packet(number, b"\0\0\0\2\0\0\0"))


def serve_trap(server, behave, trap):
    def handle(client):
        with contextlib.suppress(OSError):
            behave(client, trap)
        client.close()

    while True:
        in_background(handle, server.accept()[0])


def start_traps():
    for behave in (be_silent, drip, plain_ftp, plain_sql, steal_file):
        server, ports[behave.__name__] = listen()
        open(behave.__name__, "w").close()
        in_background(serve_trap, server, behave, behave.__name__)
    server, ports["impostor"] = listen("127.0.0.2")
    in_background(serve_trap, server, impostor, "impostor")
    with open("secret", "w") as file:
        file.write("The general's diary")


database = None
try:
    make_certificates()
    start_ftp()
    start_https()
    start_traps()
    database = start_database()
    wait_for_database(database)
    with open("ports.new", "w") as list_of_ports:
        list_of_ports.writelines(f"{name} {port}\n" for name, port in ports.items())
    os.rename("ports.new", "ports")
    sys.stdin.read()
except Exception:
    with contextlib.suppress(OSError), open("database.log") as log:
        sys.stderr.write(log.read())
    raise
finally:
    if database:
        database.kill()
        database.wait()
    shutil.rmtree(folder, ignore_errors=True)

-- The tables of the database through which players of one game find each other. Load it into an empty database:
--
--     mariadb DATABASE < multiplayer.sql
--
-- The account that the game uses (MPSqlAccount) needs SELECT on all three and UPDATE on zek_user_list. The server must
-- offer TLS with a certificate that the players trust. Texts are compared letter by letter, case and accents included.

-- The games. A player's key is the seat of his nation: text slot 51 of its block in a saved game.
CREATE TABLE zek_game_list (
    list_id INT NOT NULL AUTO_INCREMENT PRIMARY KEY,
    list_keys TEXT NOT NULL COMMENT 'the keys of all players, joined by |'
) DEFAULT CHARACTER SET utf8mb4 COLLATE utf8mb4_nopad_bin;

-- The orders that have arrived. A row for a player's key lights his lamp in the host's status box; whoever hosts the turn
-- deletes the rows of the turn before.
CREATE TABLE zek_ord_list (
    ord_id INT NOT NULL AUTO_INCREMENT PRIMARY KEY,
    userkey VARCHAR(250) NOT NULL,
    KEY (userkey)
) DEFAULT CHARACTER SET utf8mb4 COLLATE utf8mb4_nopad_bin;

-- The accounts. The game reads the columns by their order. Times are in days since 30 December 1899, with fractions.
CREATE TABLE zek_user_list (
    user_id INT NOT NULL,
    user_active TINYINT NOT NULL DEFAULT 1 COMMENT '1 or 0',
    user_email VARCHAR(250) NOT NULL PRIMARY KEY COMMENT 'the login',
    user_password CHAR(32) NOT NULL COMMENT 'MD5 digest, in hexadecimal digits. Weak: whoever reads it finds most passwords',
    user_regdate DOUBLE NOT NULL DEFAULT 0 COMMENT 'when the account was made',
    user_lastvisit DOUBLE NOT NULL DEFAULT 0,
    user_timezone DOUBLE NOT NULL DEFAULT 0 COMMENT 'hours east of Greenwich',
    user_lang INT NOT NULL DEFAULT 0,
    user_birthdate DOUBLE NOT NULL DEFAULT 0,
    user_realname VARCHAR(250) NOT NULL DEFAULT '',
    user_pseudo VARCHAR(250) NOT NULL DEFAULT '',
    user_playedgames INT NOT NULL DEFAULT 0,
    user_wingames INT NOT NULL DEFAULT 0,
    user_losedgames INT NOT NULL DEFAULT 0,
    user_country VARCHAR(250) NOT NULL DEFAULT '',
    user_level INT NOT NULL DEFAULT 0,
    user_key_list TEXT NOT NULL DEFAULT '' COMMENT 'his seats, joined by |',
    user_last_connection DOUBLE NOT NULL DEFAULT 0
) DEFAULT CHARACTER SET utf8mb4 COLLATE utf8mb4_nopad_bin;

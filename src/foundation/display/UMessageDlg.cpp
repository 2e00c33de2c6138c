// Giving a dialog its captions.
#include "foundation/display/UMessageDlg.h"

#include "foundation/display/UDisplay.h"
#include "foundation/texts/ULocalize.h"

namespace {

std::string CaptionOf(DialogType type) {
    switch (type) {
    case DialogType::Warning: return OrEnglish(strDlgWarningCaption, "Warning");
    case DialogType::Error: return OrEnglish(strDlgErrorCaption, "Error");
    case DialogType::Information: return OrEnglish(strDlgInformationCaption, "Information");
    case DialogType::Confirmation: return OrEnglish(strDlgConfirmationCaption, "Confirm");
    case DialogType::Custom: break;
    }
    return OrEnglish(strDlgMessageCaption, "Message");
}

std::string CaptionOf(DialogButton button) {
    switch (button) {
    case DialogButton::Ok: return OrEnglish(strBtnOkCaption, "OK");
    case DialogButton::Cancel: return OrEnglish(strBtnCancelCaption, "Cancel");
    case DialogButton::Abort: return OrEnglish(strBtnAbortCaption, "Abort");
    case DialogButton::Retry: return "Retry";
    case DialogButton::Ignore: return OrEnglish(strBtnIgnoreCaption, "Ignore");
    case DialogButton::Yes: return OrEnglish(strBtnYesCaption, "Yes");
    case DialogButton::No: return OrEnglish(strBtnNoCaption, "No");
    case DialogButton::All: return OrEnglish(strBtnAllCaption, "All");
    case DialogButton::NoToAll: return OrEnglish(strBtnNoToAllCaption, "No to all");
    case DialogButton::YesToAll: return OrEnglish(strBtnYesToAllCaption, "Yes to all");
    case DialogButton::Help: break;
    }
    return "Help";
}

} // namespace

DialogButton ZekMessageDlg(std::string_view text, DialogType type, std::initializer_list<DialogButton> buttons) {
    TDialog dialog{type, CaptionOf(type), std::string(text), {}};
    for (const DialogButton button : buttons) dialog.Buttons.push_back({button, CaptionOf(button)});
    return Display().ShowDialog(dialog);
}

void ZekShowMessage(std::string_view text) {
    ZekMessageDlg(text, DialogType::Custom, {DialogButton::Ok});
}

// The steps of a frame, by the files that hold them. Each decides for itself whether its layer or window is to be seen.
#pragma once

class TListThings;

void PreExport(TListThings& list);           // presentation/UPreExport.cpp
void ExportButtonTooltip(TListThings& list); // presentation/UToolTips.cpp

// --- presentation/panels/
void ExportYesNoDialog(TListThings& list); // UYesNoDialog.cpp
void ExportStringEdit(TListThings& list);  // UStringEdit.cpp

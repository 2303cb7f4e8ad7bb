<?xml version="1.0" encoding="utf-8"?>
<!DOCTYPE TS>
<TS version="2.1" language="en">
<context>
    <name></name>
    <message id="ID_OK"><source></source><translation>OK</translation></message>
    <message id="ID_Cancel"><source></source><translation>Cancel</translation></message>
    <message id="ID_Retry"><source></source><translation>Retry</translation></message>
    <message id="ID_Start"><source></source><translation>Start</translation></message>
    <message id="ID_Replace"><source></source><translation>Replace</translation></message>
    <message id="ID_zelpainter_Combine"><source></source><translation>Combine</translation></message>
    <message id="ID_DoNotShowAgain"><source></source><translation>Do not ask again</translation></message>
    <message id="ID_Small"><source></source><translation>Small</translation></message>
    <message id="ID_Middle"><source></source><translation>Medium</translation></message>
    <message id="ID_Big"><source></source><translation>Large</translation></message>
    <message id="ID_ClearAll"><source></source><translation>Clear all</translation></message>
    <message id="ID_BrubgTofront"><source></source><translation>Bring to front</translation></message>
    <message id="ID_SendToback"><source></source><translation>Send to back</translation></message>
    <message id="ID_ZelPainter_ExceedCopyCount"><source></source><translation>Too many items to copy.</translation></message>
    <message id="ID_ZelPainter_ExceedItemCount"><source></source><translation>There are too many items on the board.</translation></message>
    <message id="ID_ZelPainter_ExceedPixmapCount"><source></source><translation>The pictures on this board have reached their limit.</translation></message>
    <message id="ID_ZelPainter_NotSupportDoubleTeacher"><source></source><translation>Not available in a class with two teachers.</translation></message>
    <message id="ID_ZelPainter_NotExistFile"><source></source><translation>The file does not exist.</translation></message>
    <message id="ID_FileNotFound"><source></source><translation>File not found.</translation></message>
    <message id="ID_TheFileEncounteredProblem"><source></source><translation>This file, or what is at this address, can't be read in whole.</translation></message>
    <message id="ID_ZelPainter_BrokenPicture"><source></source><translation>%1 can't be read as a picture.</translation></message>
    <message id="ID_ZelPainter_ImageFormat"><source></source><translation>Pictures (*.png *.jpg *.jpeg *.jpe *.bmp *.gif *.svg)</translation></message>
    <message id="ID_datamgr_FilterWbf"><source></source><translation>Board documents (*.wbf)</translation></message>
    <message id="ID_datamgr_BlackBoardDocumentNotSupport"><source></source><translation>This board document is not supported.</translation></message>
    <message id="ID_datamgr_FileFormatNotSupport"><source></source><translation>This file format is not supported.</translation></message>
    <message id="ID_datamgr_BlackboardLoadingTryLater"><source></source><translation>A board document is still loading. Try again later.</translation></message>
    <message id="ID_datamgr_IsRemoveAllOnBlackboard"><source></source><translation>Clear the whole board? All pages are cleared, for everybody. This can't be undone.</translation></message>
    <message id="ID_datamgr_IsRemoveAll"><source></source><translation>Remove everything that was drawn or written here? Marks stay. This can't be undone.</translation></message>
    <message id="ID_zelfiledialog_IsClearBoardContent"><source></source><translation>Clear the board first? With "No" the document is added to what is there.</translation></message>
    <message id="ID_zelpainter_ClearContext"><source></source><translation>The board is not empty. Replace its content or combine both?</translation></message>
    <message id="ID_zelpainter_FileSizeOverMaximum"><source></source><translation>The file is larger than 500 MB.</translation></message>
    <message id="ID_zelpainter_file_NotSupportOpenInClassroom"><source></source><translation>This file type cannot be opened here.</translation></message>
    <message id="ID_zelpainter_file_NotSupportOpenInClassroomCanShareDestop"><source></source><translation>This file type cannot be opened here. Share your desktop instead?</translation></message>
    <message id="ID_zelpainter_file_NotSupportOpenInClassroomCanShareDestop_NewShare"><source></source><translation>This file type cannot be opened here. Share your desktop instead?</translation></message>
    <message id="ID_zelpainter_file_FileSizeOverMaximumCanShareDestop"><source></source><translation>The file is too large. Share your desktop instead?</translation></message>
    <message id="ID_zelpainter_file_FileSizeOverMaximumCanShareDestop_NewShare"><source></source><translation>The file is too large. Share your desktop instead?</translation></message>
    <message id="ID_Zelpainter_File_DragIntoClassroom"><source></source><translation>Drop the file to open it</translation></message>
    <message id="ID_Zelpainter_File_DragToSmallBlackBoard"><source></source><translation>Drop the picture here</translation></message>
    <message id="ID_Zelpainter_File_OnlySupportDraggingSingleFileIntoClassroom"><source></source><translation>Only one file at a time</translation></message>
    <message id="ID_Zelpainter_File_OnlySupportDraggingSingleFileIntoSmallBlackBoard"><source></source><translation>Only one file at a time</translation></message>
    <message id="ID_zelgraphicsview_WhiteBoardTip"><source></source><translation>Board: </translation></message>
    <message id="ID_zelgraphicsview_WhiteBoardPastTextLengthMaxTip"><source></source><translation>The pasted text was too long and has been shortened.</translation></message>
    <message id="ID_turnpagehandler_FirstPage"><source></source><translation>First page</translation></message>
    <message id="ID_turnpagehandler_LastPage"><source></source><translation>Last page</translation></message>
    <message id="ID_turnpagehandler_PageParamterOfParamter"><source></source><translation>Page %1 of %2</translation></message>
    <message id="ID_HomeworkImagePreview_NumberCanNotExceedMaximum"><source></source><translation>No more than %1 pictures.</translation></message>
    <message id="ID_HomeworkImagePreview_InsertMaximumLimit"><source></source><translation>No more marks can be placed.</translation></message>
    <message id="ID_HomeworkImagePreview_AudioInsertMaximumLimit"><source></source><translation>A board holds at most %1 audio files.</translation></message>
    <message id="ID_zelxavmgr_VideoInsertMaximumLimit"><source></source><translation>A board holds at most %1 videos.</translation></message>
    <message id="ID_RulerGaugeToolScene_UpProportionToolsCanOpend"><source></source><translation>At most %1 tools can be open.</translation></message>
    <message id="ID_RulerGaugeToolBaseItem_SomeoneUsingClostLater"><source></source><translation>Someone is using this tool. Close it later.</translation></message>
    <message id="ID_RulerGaugeToolBaseItem_OnlyTeacherOrOwnerCanClose"><source></source><translation>You may not close this tool.</translation></message>
    <message id="ID_VoiceAI_RulerFail"><source></source><translation>The ruler could not be opened</translation></message>
    <message id="ID_VoiceAI_TriRulerFail"><source></source><translation>The 30-60 set square could not be opened</translation></message>
    <message id="ID_VoiceAI_IsoTriRulerFail"><source></source><translation>The 45-45 set square could not be opened</translation></message>
    <message id="ID_VoiceAI_ProcatorFail"><source></source><translation>The protractor could not be opened</translation></message>
    <message id="ID_VoiceAI_CompassFail"><source></source><translation>The compasses could not be opened</translation></message>
    <message id="ID_comma1"><source></source><translation>: </translation></message>
    <message id="ID_imagemattingprogress_MattingImage"><source></source><translation>Cutting out</translation></message>
    <message id="ID_imagemattingprogresswidget_Percentage"><source></source><translation>0%</translation></message>
    <message id="ID_imagemattingfail_MattingFail"><source></source><translation>The background could not be removed</translation></message>
    <message id="ID_imageuploader_FailedGetQRC"><source></source><translation>The QR code could not be loaded. </translation></message>
    <message id="ID_ScanUploadPhoto"><source></source><translation>Scan to upload a photo</translation></message>
</context>
</TS>

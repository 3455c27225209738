; The installer for Windows: for the signed-in user alone, so that nobody is asked for administrator's rights.
; Given by windows.js: FOLDER (what is installed), OUTPUT, ICON, VERSION, its FOUR_NUMBERS and SIZE (in KB); SIGN where
; files are signed.
Unicode true
Target amd64-unicode
SetCompressor /SOLID lzma
RequestExecutionLevel user
ManifestDPIAware true

!define TITLE "塔沃米优"
!define PROGRAM "$INSTDIR\${TITLE}.exe"
!define START '$\"$INSTDIR\start.js$\"'
!define SCHEME "Software\Classes\tavomi"
!define UNINSTALL "Software\Microsoft\Windows\CurrentVersion\Uninstall\tavomi"

Name "${TITLE}"
OutFile "${OUTPUT}"
BrandingText " "
AutoCloseWindow true
InstallDir "$LOCALAPPDATA\Programs\${TITLE}"
; A later installer finds the folder that was chosen before.
InstallDirRegKey HKCU "${UNINSTALL}" "InstallLocation"

; For installer and uninstaller.
VIProductVersion "${FOUR_NUMBERS}"
VIFileVersion "${FOUR_NUMBERS}"
VIAddVersionKey /LANG=2052 "ProductName" "${TITLE}"
VIAddVersionKey /LANG=2052 "FileDescription" "${TITLE}"
VIAddVersionKey /LANG=2052 "CompanyName" "${TITLE}"
VIAddVersionKey /LANG=2052 "LegalCopyright" "${TITLE}"
VIAddVersionKey /LANG=2052 "FileVersion" "${VERSION}"
VIAddVersionKey /LANG=2052 "ProductVersion" "${VERSION}"

!include MUI2.nsh
!include LogicLib.nsh
!include WinVer.nsh
!define MUI_ICON "${ICON}"
!define MUI_UNICON "${ICON}"
!insertmacro MUI_PAGE_DIRECTORY
!insertmacro MUI_PAGE_INSTFILES
!insertmacro MUI_UNPAGE_CONFIRM
!insertmacro MUI_UNPAGE_INSTFILES
!insertmacro MUI_LANGUAGE "SimpChinese"
!ifdef SIGN
  !uninstfinalize '${SIGN} "%1"'
!endif

; The Node.js that comes along runs on no older one.
Function .onInit
  ${IfNot} ${AtLeastWin10}
    MessageBox MB_OK|MB_ICONSTOP "${TITLE}需要 Windows 10 或更新的系统，不能安装在这台电脑上。" /SD IDOK
    Abort
  ${EndIf}
FunctionEnd

; A program that runs can be neither replaced nor removed.
!macro WaitForEnd
  ${DoWhile} ${FileExists} "${PROGRAM}"
    ClearErrors
    FileOpen $0 "${PROGRAM}" a
    ${IfNot} ${Errors}
      FileClose $0
      ${Break}
    ${EndIf}
    MessageBox MB_RETRYCANCEL|MB_ICONEXCLAMATION "请先保存作品并关闭${TITLE}，再点“重试”。" /SD IDCANCEL IDRETRY +2
    Abort
  ${Loop}
!macroend

Section
  !insertmacro WaitForEnd
  SetOutPath "$INSTDIR"
  File /r "${FOLDER}/*"
  WriteUninstaller "$INSTDIR\卸载.exe"
  CreateShortCut "$SMPROGRAMS\${TITLE}.lnk" "${PROGRAM}" '${START}'
  CreateShortCut "$DESKTOP\${TITLE}.lnk" "${PROGRAM}" '${START}'
  WriteRegStr HKCU "${SCHEME}" "" "URL:${TITLE}"
  WriteRegStr HKCU "${SCHEME}" "URL Protocol" ""
  WriteRegStr HKCU "${SCHEME}\shell\open\command" "" '"${PROGRAM}" ${START} "%1"'
  WriteRegStr HKCU "${UNINSTALL}" "DisplayName" "${TITLE}"
  WriteRegStr HKCU "${UNINSTALL}" "DisplayVersion" "${VERSION}"
  WriteRegStr HKCU "${UNINSTALL}" "Publisher" "${TITLE}"
  WriteRegStr HKCU "${UNINSTALL}" "DisplayIcon" "${PROGRAM}"
  WriteRegStr HKCU "${UNINSTALL}" "InstallLocation" "$INSTDIR"
  WriteRegStr HKCU "${UNINSTALL}" "UninstallString" '"$INSTDIR\卸载.exe"'
  WriteRegStr HKCU "${UNINSTALL}" "QuietUninstallString" '"$INSTDIR\卸载.exe" /S'
  WriteRegDWORD HKCU "${UNINSTALL}" "EstimatedSize" ${SIZE}
  WriteRegDWORD HKCU "${UNINSTALL}" "NoModify" 1
  WriteRegDWORD HKCU "${UNINSTALL}" "NoRepair" 1
SectionEnd

; Nothing is left to press: the client opens in the installer's place.
Function .onInstSuccess
  ${IfNot} ${Silent}
    Exec '"${PROGRAM}" ${START}'
  ${EndIf}
FunctionEnd

; The chosen folder may hold other things, so everything goes by its name. Works and settings lie elsewhere, and stay.
Section Uninstall
  !insertmacro WaitForEnd
  FindFirst $1 $2 "$INSTDIR\versions\*"
  ${DoWhile} $2 != ""
    ${If} $2 != "."
    ${AndIf} $2 != ".."
      ; The second is there from the first moment of an update on, and stays when it is interrupted.
      ${If} ${FileExists} "$INSTDIR\versions\$2\dist\main\*.*"
      ${OrIf} ${FileExists} "$INSTDIR\versions\$2\running\*.*"
        RMDir /r "$INSTDIR\versions\$2"
      ${EndIf}
    ${EndIf}
    FindNext $1 $2
  ${Loop}
  FindClose $1
  RMDir "$INSTDIR\versions"
  Delete "${PROGRAM}"
  Delete "$INSTDIR\start.js"
  Delete "$INSTDIR\icon.svg"
  Delete "$INSTDIR\package.json"
  Delete "$INSTDIR\current.json"
  Delete "$INSTDIR\卸载.exe"
  RMDir "$INSTDIR"
  Delete "$SMPROGRAMS\${TITLE}.lnk"
  Delete "$DESKTOP\${TITLE}.lnk"
  DeleteRegKey HKCU "${SCHEME}"
  DeleteRegKey HKCU "${UNINSTALL}"
SectionEnd

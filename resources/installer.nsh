; Additional steps of the per-user installer for Windows.

!macro customInstall
  ; Lists the app under "Open with" for these files. The default program stays the same.
  StrCpy $0 "Software\Classes\Applications\${APP_EXECUTABLE_FILENAME}"
  WriteRegStr SHELL_CONTEXT "$0\shell\open\command" "" '"$appExe" "%1"'
  WriteRegStr SHELL_CONTEXT "$0\SupportedTypes" ".png" ""
  WriteRegStr SHELL_CONTEXT "$0\SupportedTypes" ".jpg" ""
  WriteRegStr SHELL_CONTEXT "$0\SupportedTypes" ".jpeg" ""
  WriteRegStr SHELL_CONTEXT "$0\SupportedTypes" ".mp4" ""
  WriteRegStr SHELL_CONTEXT "$0\SupportedTypes" ".webm" ""
  WriteRegStr SHELL_CONTEXT "$0\SupportedTypes" ".mov" ""
  WriteRegStr SHELL_CONTEXT "$0\SupportedTypes" ".m4v" ""

  ; The installer has put a copy of itself here, for electron-builder's own updater. The client has a different updater.
  Delete "$LOCALAPPDATA\${APP_INSTALLER_STORE_FILE}"
!macroend

!macro customUnInstall
  DeleteRegKey SHELL_CONTEXT "Software\Classes\Applications\${APP_EXECUTABLE_FILENAME}"
  ; An update runs the uninstaller too, and must keep the user's data.
  ${ifNot} ${isUpdated}
    ; The host has its own data folder (APP_DATA_FOLDER), which `deleteAppDataOnUninstall` doesn't know.
    RMDir /r "$APPDATA\VuzirOdez Desktop"
  ${endIf}
!macroend

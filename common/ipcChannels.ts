/**
 * Every channel that the main page may use through the bridge's `ipc`, with its direction. The host responds to a
 * `request`, but not to a `message`. It sends an `event` to the page.
 */
const channels = {
  // Meeting assistant: detection, capture, transcription, model, toast
  'zozuri:start': 'request',
  'zozuri:stop': 'request',
  'zozuri:getCallState': 'request',
  'zozuri:getCaptureState': 'request',
  'zozuri:capture-readiness': 'request',
  'zozuri:capture-retry-transcription': 'request',
  'zozuri:request-microphone': 'request',
  'zozuri:ensureModel': 'request',
  'zozuri:enable-loopback-audio': 'request',
  'zozuri:disable-loopback-audio': 'request',
  'zozuri:get-desktop-sources': 'request',
  'zozuri:userLoggedIn': 'message',
  'zozuri:userLoggedOut': 'message',
  'zozuri:capture-start': 'message',
  'zozuri:capture-pause': 'message',
  'zozuri:capture-resume': 'message',
  'zozuri:capture-finish': 'message',
  'zozuri:capture-answer': 'message',
  'zozuri:capture-dismiss-second-call': 'message',
  'zozuri:capture-end-session': 'message',
  'zozuri:prompt-meeting': 'message',
  'zozuri:open-capture-settings': 'message',
  'zozuri:capture-line-added': 'message',
  'zozuri:capture-note-shown': 'message',
  'zozuri:setAutoCapture': 'message',
  'zozuri:setLanguage': 'message',
  'zozuri:setMeetingContext': 'message',
  'zozuri:setVocabulary': 'message',
  'zozuri:setToastCorner': 'message',
  'zozuri:setToastTheme': 'message',
  'zozuri:setTranscriptionEngine': 'message',
  'zozuri:relay-ticket': 'message',
  'zozuri:renderer-mic-silent': 'message',
  'zozuri:mic-level': 'message',
  'zozuri:mic-devices': 'message',
  'zozuri:callSignalUpdate': 'event',
  'zozuri:captureStart': 'event',
  'zozuri:captureStop': 'event',
  'zozuri:capture-state': 'event',
  'zozuri:capture-levels': 'event',
  'zozuri:capture-surface': 'event',
  'zozuri:capture-hint': 'event',
  'zozuri:capture-focus': 'event',
  'zozuri:capture-engine': 'event',
  'zozuri:capture-add-line': 'event',
  'zozuri:health': 'event',
  'zozuri:model-status': 'event',
  'zozuri:model-progress': 'event',
  'zozuri:transcript': 'event',
  'zozuri:submit-meeting': 'event',
  'zozuri:toastDismissed': 'event',
  'zozuri:request-relay-ticket': 'event',
  'zozuri:start-capture': 'event',
  'zozuri:stop-capture': 'event',
  'zozuri:select-mic-device': 'event',
  'zozuri:request-mic-devices': 'event',

  // Screen capture
  'capture:list-screens': 'request',
  'capture:screen': 'request',
  'capture:list-windows': 'request',
  'capture:window': 'request',
  'capture:area': 'request',
  'capture:select-area': 'request',
  'capture:area-interactive': 'request',
  'capture:get-screen-permission-status': 'request',
  'capture:request-screen-capture-access': 'request',
  'capture:open-screen-capture-settings': 'request',
  'capture:get-microphone-permission-status': 'request',
  'capture:request-microphone-access': 'request',
  'capture:open-microphone-privacy-settings': 'request',
  'capture:get-camera-permission-status': 'request',
  'capture:request-camera-access': 'request',
  'capture:open-camera-privacy-settings': 'request',
  'capture:list-audio-devices': 'request',
  'capture:launch-diagnostics': 'request',
  'capture:dev-shell-diagnostics': 'request',
  'capture:frame-show': 'request',
  'capture:frame-hide': 'request',
  'capture:show-recording-overlay': 'request',
  'capture:scroll-begin': 'request',
  'capture:scroll-end': 'request',
  'capture:show-camera-bubble': 'request',
  'capture:hide-camera-bubble': 'request',
  'capture:overlay-complete': 'message',
  'capture:overlay-cancel': 'message',
  'capture:recording-overlay-action': 'message',
  'capture:scroll-status': 'message',
  'capture:scroll-control-action': 'message',
  'capture:camera-bubble-size': 'message',
  'capture:recording-overlay-command': 'event',
  'capture:recording-overlay-state': 'event',
  'capture:scroll-command': 'event',
  'capture:scroll-control-status': 'event',

  // Drive
  'drive:session': 'request',
  'drive:pick': 'request',
  'drive:drop': 'request',
  'drive:cancel': 'request',
  'drive:retry': 'request',
  'drive:edit': 'request',
  'drive:version': 'request',
  'drive:discard': 'request',
  'drive:save-copy': 'request',
  'drive:signout': 'request',
  'drive:zip-destination': 'request',
  'drive:zip-save': 'request',
  'drive:zip-cancel': 'request',
  'drive:zip-reveal': 'request',
  'drive:snapshot': 'event',
  'drive:auth-needed': 'event',
  'drive:zip-progress': 'event',

  // Editor: files and clipboard of captures, the editor windows
  'editor:copy-image-to-clipboard': 'request',
  'editor:save-image-to-default-path': 'request',
  'editor:save-video-to-default-path': 'request',
  'editor:write-video-file': 'request',
  'editor:write-image-file': 'request',
  'editor:list-saved-captures': 'request',
  'editor:read-video-file': 'request',
  'editor:read-image-file': 'request',
  'editor:read-clipboard-image': 'request',
  'editor:save-video-with-dialog': 'request',
  'editor:open-image': 'request',
  'editor:open-video': 'request',
  'editor:get-payload': 'request',
  'editor:saved': 'message',
  'editor:dirty-changed': 'message',
  'editor:command': 'event',

  // Recordings: upload, cloud index, annotations, send to chat
  'recorder:describe-capture': 'request',
  'recorder:upload-start': 'request',
  'recorder:cloud-index-set': 'request',
  'recorder:cloud-index-remove': 'request',
  'recorder:cloud-index-restore': 'request',
  'recorder:copy-capture-with-link': 'request',
  'recorder:read-annotations-bundle': 'request',
  'recorder:fetch-annotations-bundle': 'request',
  'recorder:read-capture-image': 'request',
  'recorder:ask-to-replace': 'request',
  'recorder:upload-cancel': 'message',
  'recorder:quick-save-notice': 'message',
  'recorder:upload-progress': 'event',
  'recorder:upload-requested': 'event',
  'recorder:send-to-chat-requested': 'event',

  // Recording bar; the host passes `mic-level` on to this bar and to the recording overlay
  'recording-bar:show': 'request',
  'recording-bar:hide': 'request',
  'recording-bar:pause': 'message',
  'recording-bar:resume': 'message',
  'recording-bar:stop': 'message',
  'recording-bar:cancel-confirmed': 'message',
  'recording-bar:mic-level': 'message',
  'recording-bar:pause-command': 'event',
  'recording-bar:resume-command': 'event',
  'recording-bar:stop-command': 'event',
  'recording-bar:cancel-confirmed-command': 'event',
  'recording-bar:state': 'event',

  // Updates
  'updates:get-state': 'request',
  'updates:get-changelog': 'request',
  'updates:simulate': 'request',
  'updates:check': 'message',
  'updates:open-download': 'message',
  'updates:restart': 'message',
  'updates:allow': 'message',
  'updates:busy': 'message',
  'updates:recording': 'message',
  'updates:state': 'event',
  'updates:show': 'event',

  // Old audio capture, replaced by the meeting assistant. The host responds with fixed values and never sends the
  // events.
  'audioCapture:getStatus': 'request',
  'audioCapture:requestPermission': 'request',
  'audioCapture:start': 'request',
  'audioCapture:stop': 'request',
  'audioCapture:openLiveNote': 'message',
  'audioCapture:meetingDetected': 'event',
  'audioCapture:level': 'event',
  'audioCapture:error': 'event',

  // Dictation
  'dictation:start': 'request',
  'dictation:flush': 'request',
  'dictation:end': 'request',
  'dictation:audio-chunk': 'message',
  'dictation:hotkey': 'event',
  'dictation:state': 'event',
  'dictation:transcript': 'event',

  // Capture dialog
  'capture-dialog:open': 'request',
  'capture-dialog:get-payload': 'request',
  'capture-dialog:result': 'message',
  'capture-dialog:payload-updated': 'event',
  'capture-dialog:resolved': 'event',

  // Application window
  'app:send-to-background': 'request',
  'app:restore-window': 'request',
  'app:relaunch': 'request',
  'app:language': 'message',

  // Clips
  'clips:hotkey': 'event',
  'clips:capture-saved': 'event',
  'clips:library-changed': 'event',

  // Quick note
  'quick-note:context': 'message',
  'quick-note:filed': 'message',
  'quick-note:file': 'event',

  // Note windows
  'note-window:open': 'request',
  'note-window:keep-on-top': 'request',
  'note-window:close-all': 'request',
  'note-window:open-link': 'request',
  'app:open-link': 'event',

  // Tray
  'tray:clips-enabled': 'message',
  'tray:next-meeting': 'message',
  'tray:join-meeting': 'event',

  // Meeting prompts
  'meeting-prompt:show': 'message',
  'meeting-prompt:click': 'event',
  'meeting-prompt:join': 'event',

  // QA chat simulator
  'qaSimulator:probe': 'request',
  'qaSimulator:start': 'request',
  'qaSimulator:stop': 'request',

  // Note links
  'notepad:note-link-ready': 'message',
  'notepad:open-note': 'event',

  // Theme of the side windows
  'theme:is-dark': 'request',
  'theme:changed': 'event',

  // Dark mode
  'dark-mode:system': 'request',
  'dark-mode:toggle': 'request',

  // Dock
  'dock:menu-state': 'message',
  'dock:action': 'event',

  // Notification permission
  'notificationPermission:getStatus': 'request',
  'notificationPermission:openSettings': 'request',

  // Clipboard
  'clipboard:writeText': 'request',
  'clipboard:write': 'request',

  // Audio for cloud transcription
  'deepgram:audio-chunk': 'message',
  'deepgram:system-audio-chunk': 'message',

  // Opening PDF files, undo and redo, application menu, machine id, shortcut settings
  'pdf:openExternally': 'request',
  'edit:history': 'event',
  'app-menu:command': 'event',
  'machineId:queryWindowsRegistry': 'request',
  'shortcuts:apply': 'request',

  // Main window
  'window-close-button-click': 'message',
  'window-minimize-button-click': 'message',
  'window-maximize-button-click': 'message',
  setWindowTitle: 'message',
  hideAppWithShortcut: 'message',
  minimizeAppWithShortcut: 'message',
  openDevTools: 'message',
  'open-dev-tools': 'message',
  'focus-main-window': 'message',
  /** The page sends this as soon as it listens to the host's events. */
  'page:listening': 'message',
  focus: 'event',
  blur: 'event',
  /** The window was closed to the tray or minimised. */
  hide: 'event',
  /** The window is visible again, but may not have the focus. */
  show: 'event',
  maximize: 'event',
  unmaximize: 'event',

  // Activity and power
  mousemoving: 'event',
  mousenotmoving: 'event',
  screenlock: 'event',
  suspendsystem: 'event',

  // Sign-in, session and single sign-on
  ssoLoopbackStart: 'request',
  loggedIn: 'message',
  loggedOut: 'message',
  setLoginCookie: 'message',
  clearCache: 'request',
  ssoClearSession: 'message',
  openSso: 'message',
  cancelSso: 'message',
  openTwofaWindow: 'message',
  forceLogout: 'event',
  ssoSuccess: 'event',
  ssoFailed: 'event',
  trySSOLogin: 'event',
  setPrefilledURL: 'event',
  twofaSuccess: 'event',
  twofaFailed: 'event',
  twofaClosed: 'event',

  // Downloads
  downloadFile: 'message',
  openDownloadFolder: 'message',
  downloadCancel: 'message',
  cancelDownload: 'message',
  downloadFileProgress: 'event',
  downloadFileError: 'event',
  downloadProgress: 'event',
  downloadEnd: 'event',

  // Notifications and badges
  'show-notification': 'message',
  'notify-desktop': 'message',
  notificationnet: 'message',
  updateBadge: 'message',
  'set-badge': 'message',
  'focus-room': 'event',
  'click-mac-notification': 'event',
  'reply-mac-notification': 'event',
  'mark-as-read-mac-notification': 'event',
  notificationExeData: 'event',
  'show-permissions-dialog': 'event',

  // Crashes, logs and diagnostics
  'get-crash': 'request',
  'get-crash-dump-archive': 'request',
  'get-recent-crash-dump-count': 'request',
  'get-log-tail': 'request',
  'get-log-bundle': 'request',
  'get-window-raise-trace': 'request',
  'capture-window-screenshot': 'request',
  errorInWindow: 'message',
  'file-picker-trace': 'message',
  'set-log-level': 'message',
  mainProcessError: 'event',
  renderProcessCrash: 'event',

  // Settings and dialogs
  'get-login-item-setting': 'request',
  'show-open-dialog': 'request',
  'set-login-item-setting': 'message',
  'write-settings-for-service': 'message',
  openSettings: 'event',

  // Menus
  'show-message-context-menu': 'message',
  'message-context-menu-action': 'event',
  'app-menu-action': 'event',

  // Analytics
  initAnalytics: 'message',
  trackAnalyticsEvent: 'message',

  // Calls
  openWebRtcWindow: 'message',
} as const;

type Channels = typeof channels;
type ChannelOf<Direction> = {
  [Name in keyof Channels]: Channels[Name] extends Direction ? Name : never;
}[keyof Channels];

export type ChannelName = keyof Channels;
export type RequestChannel = ChannelOf<'request'>;
export type MessageChannel = ChannelOf<'message'>;
export type EventChannel = ChannelOf<'event'>;

export const ALLOWED_CHANNELS: readonly string[] = Object.freeze(Object.keys(channels));

/*
 * Installs audio capture, the meeting assistant, the capture bar and dictation. Changes of the
 * capture state go to the update hold and the tray menu, while the capture bar gets functions with
 * which it reads the state, observes it and sends commands. The main window is passed as a getter,
 * so a window that is created later is found too.
 */
import { join } from 'node:path';
import { app, clipboard } from 'electron';
import { hostTranslator } from '../hostTranslator';
import { showMainWindow } from '../mainWindow/showMainWindow';
import { setMeetingRecording } from '../menus/trayMenuState';
import { refreshUpdateHold } from '../updates/updateHold';
import {
  CaptureBarManager,
  focusZozuriCaptureNote,
  getZozuriCaptureState,
  getZozuriCaptureSurface,
  getZozuriPopupTheme,
  installAudioCaptureHandlers,
  installDictationHandlers,
  installZozuriHandlers,
  observeZozuriCapture,
  onZozuriCaptureSurfaceChange,
  onZozuriPopupThemeChange,
  openZozuriCaptureFix,
  retryZozuriTranscription,
  zozuriCaptureCommand,
} from './hostFeatures';
import { getMainWindow, hostState } from './hostState';

export function installMeetingFeatures(): void {
  installAudioCaptureHandlers();
  installZozuriHandlers(getMainWindow, {
    onCaptureStateChange: refreshUpdateHold,
    onRecordingChange: setMeetingRecording,
  });
  // Stored in `hostState` because `isOrdinaryWindow` asks this object which windows it owns.
  hostState.captureBar = new CaptureBarManager({
    getMainWindow,
    showMainWindow,
    // Both arrow functions ask `hostTranslator` on each call, so a later change of language isn't
    // missed.
    translate: (key) => hostTranslator.__(key),
    language: () => hostTranslator.language,
    stateFile: join(app.getPath('userData'), 'capture-bar.json'),
    getSurface: getZozuriCaptureSurface,
    onSurfaceChange: onZozuriCaptureSurfaceChange,
    getState: getZozuriCaptureState,
    observeCapture: observeZozuriCapture,
    control: zozuriCaptureCommand,
    focusNote: focusZozuriCaptureNote,
    retryTranscription: retryZozuriTranscription,
    openFix: openZozuriCaptureFix,
    getTheme: getZozuriPopupTheme,
    onThemeChange: onZozuriPopupThemeChange,
    copyText: (text) => clipboard.writeText(text),
  });
  hostState.captureBar.install();
  installDictationHandlers(getMainWindow);
}

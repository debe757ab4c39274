import { app } from 'electron';
import { defaultShortcutBindings } from '../../common/shortcutDefinitions';
import { installBridgeServices } from '../bridgeServices/installBridgeServices';
import { installWindowRaiseTrace } from '../diagnostics/windowRaiseTrace';
import { driveQuitQuestion } from '../drive/driveQuitQuestion';
import { guarded } from '../guarded';
import { installMainIpcHandlers } from '../ipc/installMainIpcHandlers';
import { firstRunMarker } from '../ipc/loginItem';
import { registerLinkSchemes } from '../links/linkSchemes';
import { askBeforeQuit } from '../mainWindow/askBeforeQuit';
import { createWindow } from '../mainWindow/createWindow';
import { configureSpellcheck } from '../menus/configureSpellcheck';
import { handleProxyLogin } from '../network/handleProxyLogin';
import { startNotificationBridge } from '../notificationCompanion/startNotificationBridge';
import { installPdfHandler } from '../pdf/openPdfExternally';
import { handlePermissionRequests } from '../permissions/handlePermissionRequests';
import { installNotificationPermissionHandlers } from '../permissions/notificationPermission';
import { installQaSimulatorHandlers } from '../qaSimulator/installQaSimulatorHandlers';
import { applyShortcuts } from '../shortcuts/applyShortcuts';
import { startUpdater } from '../updates/startUpdater';
import { configureUpdates } from './configureUpdates';
import { installContentSecurityPolicy } from './contentSecurityPolicy';
import { guardNewWindows } from './guardNewWindows';
import { handleSecondLaunch } from './handleSecondLaunch';
import { flushQueuedFiles, installDriveIpcHandlers } from './hostFeatures';
import { holdPageEvents, hostState } from './hostState';
import { installApplicationEvents } from './installApplicationEvents';
import { installCaptureFeatures } from './installCaptureFeatures';
import { installMeetingFeatures } from './installMeetingFeatures';
import { installNoteFeatures } from './installNoteFeatures';
import { installOpenedItems } from './installOpenedItems';
import { installShortcuts } from './installShortcuts';
import { migrateLoginItem } from './migrateLoginItem';
import { readPrefilledDomain } from './prefilledDomain';
import { logGraphics } from './prepareProcess';

/**
 * Installs all handlers. No step may be asynchronous, because a page could otherwise call a handler that isn't
 * installed yet. Call this function only after `prepareHost` has returned true.
 */
export function startHost(): void {
  app.on(
    'second-instance',
    guarded('[second-instance]', (_event, argv: string[], folder: string) => handleSecondLaunch(argv, folder)),
  );
  const launchArguments = process.argv.slice(1);
  holdPageEvents();

  runSteps('startHost', {
    // Must be the first step, so that the user is asked about the quit before any other `before-quit` listener runs.
    quitQuestions: () => askBeforeQuit([driveQuitQuestion]),
    proxyLogin: handleProxyLogin,
    drive: installDriveIpcHandlers,
    prefilledDomain: () => {
      if (process.platform === 'win32') void readPrefilledDomain();
    },
    notificationCompanion: startNotificationBridge,
    updates: configureUpdates,
    loginChoice: keepLoginChoice,
    newWindows: guardNewWindows,
    windowRaiseTrace: installWindowRaiseTrace,
    bridgeServices: installBridgeServices,
    meetings: installMeetingFeatures,
    captures: installCaptureFeatures,
    notificationPermission: installNotificationPermissionHandlers,
    pdf: installPdfHandler,
    notes: installNoteFeatures,
    shortcuts: installShortcuts,
    qaSimulator: installQaSimulatorHandlers,
    openedItems: () => installOpenedItems(launchArguments),
    applicationEvents: installApplicationEvents,
    linkSchemes: registerLinkSchemes,
  });

  if (app.isReady()) onReady();
  else app.once('ready', onReady);
}

/**
 * Runs when the app can open windows. The main window is one of the first steps, so that its page loads while the other
 * steps run.
 */
function onReady(): void {
  hostState.isReady = true;
  runSteps('ready', {
    pagePermissions: () => handlePermissionRequests(),
    pageServices: installMainIpcHandlers,
    mainWindow: createWindow,
    graphics: logGraphics,
    spellcheck: configureSpellcheck,
    updater: startUpdater,
    loginItem: () => {
      if (process.platform === 'win32' && app.isPackaged) migrateLoginItem();
    },
    contentSecurityPolicy: installContentSecurityPolicy,
    shortcuts: () => applyShortcuts(defaultShortcutBindings()),
    openWithFile: flushQueuedFiles,
  });
}

/** Runs the steps in order. An error in one step is logged, so that the others still run. */
function runSteps(phase: string, steps: Record<string, () => unknown>): void {
  for (const [name, step] of Object.entries(steps)) guarded(`[${phase} ${name}]`, () => void step())();
}

/**
 * Marks start-at-login as already set if the app has run before. The default for new installations would otherwise
 * replace the user's choice.
 */
function keepLoginChoice(): void {
  if (hostState.hasRunBefore && !firstRunMarker.exists()) firstRunMarker.write();
}

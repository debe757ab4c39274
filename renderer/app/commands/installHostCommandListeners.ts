import { handleOpenFromOutside } from '../../foundation/inputGuard/openedFromOutside';
import { platform } from '../../foundation/platform/platform';
import { store } from '../../foundation/store/store';
import { runAppMenuCommand } from './runAppMenuCommand';
import { runDockAction } from './runDockAction';

/** Runs the commands that the user selects in the host's menus. Returns functions that stop listening. */
export const installHostCommandListeners = (): Array<() => void> => [
  platform.ipc.on('dock:action', (request: { action?: string; chatId?: string } | null) => {
    handleOpenFromOutside();
    if (request?.action) store.dispatch(runDockAction(request.action, request.chatId));
  }),
  platform.ipc.on('app-menu:command', (command) => {
    handleOpenFromOutside();
    store.dispatch(runAppMenuCommand(command));
  }),
];

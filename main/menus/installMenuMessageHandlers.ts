import { z } from 'zod';
import { onPageMessage } from '../ipc/pageMessages';
import { messageMenuRequest, showMessageContextMenu } from './showMessageContextMenu';

/** What the main page asks of the host's menus. */
export function installMenuMessageHandlers(): void {
  onPageMessage('show-message-context-menu', z.tuple([messageMenuRequest]), (_event, request) =>
    showMessageContextMenu(request),
  );
}

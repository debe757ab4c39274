/*
 * Gives typed functions for the note windows, PDF and update channels of the host. Requests that
 * go through `softInvoke` turn a failure into false or null, while `pdf.openExternally` passes the
 * rejection on to its caller. The update commands are sent without waiting for an answer; changes
 * of state come back through `onState`.
 */
import { type ReleaseNotes, validateReleaseNotes } from '../../../common/releaseNotes';
import { isUpdateState, type UpdateState } from '../../../common/updateState';
import { ipc, softInvoke } from './ipc';

export const noteWindows = {
  async open(noteId: string | number, title?: string): Promise<boolean> {
    // The ID is sent as text, so 7 and "7" make the same request. An empty title is left out, like
    // a missing one.
    return (await softInvoke('note-window:open', { noteId: String(noteId), ...(title ? { title } : {}) })) === true;
  },
  setKeepOnTop: async (on: boolean): Promise<boolean> => (await softInvoke('note-window:keep-on-top', on)) === true,
  closeAll: async (): Promise<boolean> => (await softInvoke('note-window:close-all')) === true,
  openInMainWindow: async (link: string): Promise<boolean> =>
    (await softInvoke('note-window:open-link', link)) === true,
};

export const pdf = {
  async openExternally(name: string, bytes: Uint8Array): Promise<void> {
    await ipc.invoke('pdf:openExternally', { name, bytes });
  },
};

export const updates = {
  async getState(): Promise<UpdateState | null> {
    const response = await softInvoke('updates:get-state');
    return isUpdateState(response) ? response : null;
  },
  check: (): void => ipc.send('updates:check'),
  restart: (): void => ipc.send('updates:restart'),
  openDownload: (): void => ipc.send('updates:open-download'),
  allow: (): void => ipc.send('updates:allow'),
  setBusy: (busy: boolean): void => ipc.send('updates:busy', busy),
  setRecording: (on: boolean): void => ipc.send('updates:recording', on),
  onState: (handler: (state: UpdateState) => void): (() => void) =>
    ipc.on('updates:state', (state) => {
      // A value that isn't a valid state is dropped, so handlers don't have to check it.
      if (isUpdateState(state)) handler(state);
    }),
  onShow: (handler: () => void): (() => void) => ipc.on('updates:show', () => handler()),
  getChangelog: async (): Promise<ReleaseNotes | null> =>
    validateReleaseNotes(await softInvoke('updates:get-changelog')),
};

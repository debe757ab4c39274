import type { RootState } from '../../foundation/store/store';

let generation = 0;

/** Raised whenever the webhooks dialog opens for a room or closes: what was asked before belongs to another room. */
export const webhooksDialogGeneration = {
  current: (): number => generation,
  advance: (): number => ++generation,
};

/** Whether an answer still belongs to what the dialog shows. */
export const isCurrentWebhooksDialog = (getState: () => RootState, roomId: string | number, asked: number): boolean =>
  asked === generation && String(getState().incomingWebhooks.open?.roomId) === String(roomId);

import type { RootState } from '../../foundation/store/store';

let generation = 0;

/** Changes whenever the dialog opens or closes, so that late responses can be ignored. */
export const webhooksDialogGeneration = {
  current: (): number => generation,
  advance: (): number => ++generation,
};

/** True when a response belongs to the channel that the dialog shows now. */
export const isCurrentWebhooksDialog = (getState: () => RootState, roomId: string | number, asked: number): boolean =>
  asked === generation && String(getState().incomingWebhooks.open?.roomId) === String(roomId);

import type { RootState } from '../../foundation/store/store';

let generation = 0;

/** Changes whenever the dialog opens or closes, so that late responses can be ignored. */
export const webhooksDialogGeneration = {
  current: (): number => generation,
  advance: (): number => ++generation,
};

/** True when the dialog has stayed open for the same channel since the request. */
export const isCurrentWebhooksDialog = (getState: () => RootState, roomId: string | number, asked: number): boolean =>
  asked === generation && String(getState().incomingWebhooks.open?.roomId) === String(roomId);

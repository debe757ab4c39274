import type { AppThunk } from '../../foundation/store/store';
import type { Payload } from '../../server/chatAdapters/valueRules';

export const askAiActionUpserted =
  (_payload: Payload): AppThunk =>
  () => {};

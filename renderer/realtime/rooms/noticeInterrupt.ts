import type { AppThunk } from '../../foundation/store/store';
import type { Payload } from '../../server/chatAdapters/valueRules';

export const noticeInterrupt =
  (_payload: Payload): AppThunk =>
  () => {};

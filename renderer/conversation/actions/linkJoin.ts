/*
 * Both thunks leave the store unchanged; the async one resolves without a value.
 */
import type { AppThunk } from '../../foundation/store/store';

export const joinLinkedChannelAsync = (): AppThunk<Promise<void>> => async () => {};
export const closeLinkJoin = (): AppThunk => () => {};

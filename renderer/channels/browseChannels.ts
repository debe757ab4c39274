import type { AppThunk } from '../foundation/store/store';

/** Shows the channels that the person could join. */
export const openBrowseChannels = (): AppThunk => () => {};

import type { AppThunk } from '../../foundation/store/store';

export const loadIncomingWebhooksAsync = (): AppThunk<Promise<void>> => async () => {};

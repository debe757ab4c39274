/*
 * Wraps `setDomainUrl` in a thunk, and the store changes synchronously on dispatch.
 */
import type { AppThunk } from '../../foundation/store/store';
import { setDomainUrl } from '../authCreators';

export const setDomainUrlAsync =
  (url: string): AppThunk =>
  (dispatch) => {
    dispatch(setDomainUrl(url));
  };

import { fileUploadActions } from '../composer/uploads/fileUploadActions';
import { log } from '../foundation/log/log';
import type { AppThunk } from '../foundation/store/store';
import { tarnisPusher } from '../realtime/pusher/tarnisPusher';
import { checkDomainHealth } from '../server/transport/checkDomainHealth';
import { navigationSliceActions as actions } from './navigationSlice';

const TAG = '[navigation actions] : setServerStatus';

export const connectionChange =
  (online: boolean): AppThunk =>
  (dispatch) => {
    dispatch(actions.setOnlineStatus(online));
    // Cancels only uploads that don't belong to a message. The others continue when the connection is back.
    if (!online) dispatch(fileUploadActions.cancelAllUploads());
  };

/**
 * Checks whether the company's server and its push service can be reached. The sign-in page and the connection check
 * show the result.
 */
export const setServerStatus =
  (domain: string): AppThunk =>
  (dispatch) => {
    checkDomainHealth(domain)
      .catch(() => 'connect_failed' as const)
      .then((status) => {
        log.info(`${TAG} checkAppServer ${status}`);
        dispatch(actions.setAppServerStatus(status));
      });
    tarnisPusher
      .checkReachability()
      .catch(() => false)
      .then((isReachable) => {
        const status = isReachable ? 'connected' : 'connect_failed';
        log.info(`${TAG} pusher connection ${status}`);
        dispatch(actions.setSocketServerStatus(status));
      });
  };

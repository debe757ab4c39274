/*
 * Maps each kind of update failure to the text keys of its short pill and its longer explanation;
 * offline and server share a pill but not a detail.
 */
import type { UpdateFailure } from '../../common/updateState';

export const updateErrorPillKeys: Record<UpdateFailure, string> = {
  offline: 'update_pill_error_check',
  server: 'update_pill_error_check',
  download: 'update_pill_error_download',
  disk: 'update_pill_error_download',
  install: 'update_pill_error_install',
};

export const updateErrorDetailKeys: Record<UpdateFailure, string> = {
  offline: 'update_error_offline',
  server: 'update_error_server',
  download: 'update_error_download',
  disk: 'update_error_disk',
  install: 'update_error_install',
};

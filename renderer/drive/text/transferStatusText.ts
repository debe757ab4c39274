/*
 * Translates the status of a transfer, with a separate text when finishing takes long.
 */
import type { TransferRow } from '../../../common/driveHostRecords';
import type { RemoteTransfer } from '../chat/remoteTransfer';
import { driveText } from './driveText';

export const transferStatusText = (row: TransferRow | RemoteTransfer): string =>
  driveText(row.status === 'finishing' && row.slowFinish ? 'finishing_slow' : row.status);

/*
 * Counts the drops, transfers and remote transfers whose status is in `MOVING`, plus the zips
 * being prepared or downloaded; rows in other states are left out.
 */
import type { DrivePanelModel } from './drivePanelModel';

const MOVING = ['queued', 'uploading', 'finishing', 'saving'];

export function activeTransferCount({ state, pendingDrops }: Pick<DrivePanelModel, 'state' | 'pendingDrops'>): number {
  const rows = [...pendingDrops, ...state.transfers, ...state.remoteTransfers];
  const zips = state.zips.filter(({ status }) => status === 'preparing' || status === 'downloading');
  return rows.filter(({ status }) => MOVING.includes(status)).length + zips.length;
}

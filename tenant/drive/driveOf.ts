import type { Company } from '../company/Company';
import { perCompany } from '../company/perCompany';
import type { Drive, DriveItem } from './driveRecords';
import { seedDrives } from './seedDrives';

export interface DriveState {
  drives: Map<number, Drive>;
  items: Map<number, DriveItem>;
  lastId: number;
}

/** The drives of a company. They are filled when somebody first asks for them, so that the company starts as fast without. */
export const driveOf = perCompany((company: Company): DriveState => {
  const state: DriveState = { drives: new Map(), items: new Map(), lastId: 0 };
  seedDrives(company, state);
  // Clients remember items by their ids: what comes next must not be taken for something of an earlier start.
  state.lastId = Math.max(state.lastId, Math.floor(company.now() / 1000));
  return state;
});

export function nextDriveId(company: Company): number {
  const state = driveOf(company);
  state.lastId += 1;
  return state.lastId;
}

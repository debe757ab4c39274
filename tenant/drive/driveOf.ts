import type { Company } from '../company/Company';
import { perCompany } from '../company/perCompany';
import type { Drive, DriveItem } from './driveRecords';
import { seedDrives } from './seedDrives';

export interface DriveState {
  drives: Map<number, Drive>;
  items: Map<number, DriveItem>;
  lastId: number;
}

/** The drives of a company. They are created when first needed, so that the mock server starts quickly. */
export const driveOf = perCompany((company: Company): DriveState => {
  const state: DriveState = { drives: new Map(), items: new Map(), lastId: 0 };
  seedDrives(company, state);
  // New ids count up from the current Unix time. If a restart used old ids again, clients could confuse new items with
  // old ones.
  state.lastId = Math.max(state.lastId, Math.floor(company.now() / 1000));
  return state;
});

export function nextDriveId(company: Company): number {
  const state = driveOf(company);
  state.lastId += 1;
  return state.lastId;
}

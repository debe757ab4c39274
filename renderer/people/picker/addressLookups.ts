import { findColleagues } from '../../channels/addMembers/searchUserAsync';
import { log } from '../../foundation/log/log';
import type { AppThunk } from '../../foundation/store/store';
import { describeFailure } from '../../server/chatAdapters/failures';

const running = new Set<Promise<void>>();

/**
 * Resolves when all typed email addresses have been looked up. Addresses of colleagues have then been replaced by the
 * colleagues themselves.
 */
export async function addressesLookedUp(): Promise<void> {
  while (running.size > 0) await Promise.all(running);
}

export const areAddressesLookedUp = (): boolean => running.size === 0;

/** Calls `take` with the ID of the colleague who has this email address, if there is one. */
export const lookUpAddress =
  (address: string, take: (colleagueId: number) => void): AppThunk<Promise<void>> =>
  (dispatch) => {
    const lookUp = async () => {
      try {
        const found = await dispatch(findColleagues(address));
        const colleague = found.find(({ email }) => email?.toLowerCase() === address.toLowerCase());
        if (colleague) take(colleague.id);
      } catch (failure) {
        log.warn('[people/address]', describeFailure(failure));
      }
    };
    const lookup = lookUp().finally(() => running.delete(lookup));
    running.add(lookup);
    return lookup;
  };

import type { AppThunk } from '../../../foundation/store/store';
import type { UpcomingMeeting } from '../../records/UpcomingMeeting';

/** The meeting assistant isn't built yet: no notes are taken. The notepad already calls it here. */
export const takeNotesForMeeting =
  (_meeting: UpcomingMeeting, _options: { openCallLink?: boolean } = {}): AppThunk<Promise<void>> =>
  async () => {};

/*
 * Searches the chat service for users and turns the answer into plain person records, ordered by
 * `sortByNameMatch`.
 */
import { log } from '../../foundation/log/log';
import type { AppThunk } from '../../foundation/store/store';
import { sortByNameMatch } from '../../people/picker/sortByNameMatch';
import { chatService } from '../../server/chatService/chatService';
import { sessionTokenOf } from '../recorderChecks';

export interface FoundPerson {
  id: string;
  name: string;
  email?: string;
}

/** Finds colleagues by name or email address. Null when the search failed. */
export const findPeopleToShareWith =
  (text: string): AppThunk<Promise<FoundPerson[] | null>> =>
  async (_dispatch, getState) => {
    try {
      const response = await chatService.searchUsers(sessionTokenOf(getState), text.trim());
      // An answer without `results` counts as an empty list, while a missing answer ends as null,
      // like a failure.
      const results = response && (response.results ?? []);
      // Entries without an id are dropped. A numeric id 7 becomes "7", and a missing name is
      // replaced by the email address.
      const people = results?.flatMap(({ id, name, email }) =>
        id == null ? [] : [{ id: String(id), name: name ?? email ?? '', email: email ?? undefined }],
      );
      return people ? sortByNameMatch(people, text) : null;
    } catch (failure) {
      log.error('[RecorderShare/search]', failure);
      return null;
    }
  };

import type { AppThunk } from '../../foundation/store/store';
import { addNamedPeople } from '../../people/addNamedPeople';
import { checkName } from '../../people/checkName';
import type { Message } from '../../server/chatAdapters/records';

/** Adds authors to the known people if their names are still unknown. Their messages contain the names. */
export const addUnknownAuthors =
  (messages: readonly Message[]): AppThunk =>
  (dispatch, getState) => {
    const { peopleById } = getState().peopleData;
    const authors = messages.flatMap(({ userId, userName, userImage }) =>
      userId && userName && !peopleById.get(userId)?.name
        ? [{ id: userId, name: userName, photo: userImage ?? null }]
        : [],
    );
    for (const message of messages) dispatch(checkName(message));
    dispatch(addNamedPeople(authors));
  };

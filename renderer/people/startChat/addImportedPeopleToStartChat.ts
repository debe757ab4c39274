import { findColleagues } from '../../channels/addMembers/searchUserAsync';
import { log } from '../../foundation/log/log';
import type { AppThunk } from '../../foundation/store/store';
import { removeSelectedConversation, setSelectedConversation } from '../../modals/startChatModal';
import { describeFailure } from '../../server/chatAdapters/failures';
import type { ImportPerson } from '../../server/chatAdapters/records';
import { addNamedPeople } from '../addNamedPeople';

/** Picks the people of a list that was read. */
export const addImportedPeopleToStartChat =
  (people: readonly Pick<ImportPerson, 'id' | 'name'>[]): AppThunk =>
  (dispatch, getState) => {
    const { peopleById } = getState().peopleData;
    const unknown = people.filter(({ id }) => !peopleById.has(id));
    dispatch(addNamedPeople(unknown.map(({ id, name }) => ({ id, name, photo: null }))));
    for (const { id } of people) dispatch(setSelectedConversation({ id: Number(id), isGroup: false }));
  };

/** Picks an address that was typed to its end: a colleague's stands for the colleague. */
export const addAddressToStartChatAsync =
  (address: string): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    dispatch(setSelectedConversation({ id: address, name: address, isEmail: true, hasDefaultImage: true }));
    try {
      const found = await dispatch(findColleagues(address));
      const colleague = found.find(({ email }) => email?.toLowerCase() === address.toLowerCase());
      if (!colleague || !getState().modals.startChatModal.selectedConversations.has(address)) return;
      dispatch(removeSelectedConversation(address));
      dispatch(setSelectedConversation({ id: colleague.id, isGroup: false }));
    } catch (failure) {
      log.warn('[StartModals/address]', describeFailure(failure));
    }
  };

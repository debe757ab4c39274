/*
 * Adds people to the chosen entries of the start chat dialog, either from an imported list or from
 * a typed email address. Both actions write to the store, from which the dialog reads its chips.
 */
import type { AppThunk } from '../../foundation/store/store';
import { removeSelectedConversation, setSelectedConversation } from '../../modals/startChatModal';
import type { ImportPerson } from '../../server/chatAdapters/records';
import { addNamedPeople } from '../addNamedPeople';
import { lookUpAddress } from '../picker/addressLookups';

export const addImportedPeopleToStartChat =
  (people: readonly Pick<ImportPerson, 'id' | 'name'>[]): AppThunk =>
  (dispatch, getState) => {
    const { peopleById } = getState().peopleData;
    // People who are already known are left out, because their record may have a photo and this
    // one is written with `photo: null`.
    const unknown = people.filter(({ id }) => !peopleById.has(id));
    dispatch(addNamedPeople(unknown.map(({ id, name }) => ({ id, name, photo: null }))));
    for (const { id } of people) dispatch(setSelectedConversation({ id: Number(id), isGroup: false }));
  };

/** Adds an email address to the chosen people. If it belongs to a colleague, the colleague replaces it. */
export const addAddressToStartChatAsync =
  (address: string): AppThunk<Promise<void>> =>
  (dispatch, getState) => {
    dispatch(setSelectedConversation({ id: address, name: address, isEmail: true, hasDefaultImage: true }));
    return dispatch(
      lookUpAddress(address, (id) => {
        // The user may have removed the address during the lookup. Without this check, the
        // colleague would appear among the chosen people anyway.
        if (!getState().modals.startChatModal.selectedConversations.has(address)) return;
        dispatch(removeSelectedConversation(address));
        dispatch(setSelectedConversation({ id, isGroup: false }));
      }),
    );
  };

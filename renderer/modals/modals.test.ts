// @vitest-environment jsdom
import { beforeEach, expect, it, vi } from 'vitest';
import { createChatRecord } from '../chats/store/createChatRecord';
import { readReceiptReportTypes } from '../conversation/reading/readReceiptReportTypes';
import { unreadImportantTypes } from '../conversation/reading/unreadImportantTypes';
import { lateBound } from '../foundation/lateBound';
import { store } from '../foundation/store/store';
import { addUpdatePeopleData } from '../people/addUpdatePeopleData';
import { togglePreferenceModal } from '../preferences/preferenceActions';
import { changeContent } from './downloadingStatusModal';
import { showGalleryImage, toggleImageViewerModal } from './imageViewerModal';
import { togglePdfViewerModal } from './pdfViewerModal';
import { toggleQaSimulatorModal } from './qaSimulatorModal';
import { reactionsModalActions } from './reactionsModal';
import {
  removeSelectedConversation,
  selectedSettingsChange,
  setSelectedConversation,
  startChatModalActionTypes,
} from './startChatModal';
import { getConvAsync, initUserProfileModal, toggleUserProfileModal } from './userProfileModal';

const { dispatch } = store;
const modals = () => store.getState().modals;
/**
 * All tests share one store, so this action before each test removes what the previous one left in
 * the dialogs.
 */
const reset = () => dispatch({ type: 'navigation/resetStates' });

beforeEach(reset);

it('closes every dialog and forgets its data when the store is reset after a sign-out', () => {
  // Taken right after the reset in `beforeEach`, so it is the state with all dialogs closed.
  const closed = modals();
  dispatch(toggleImageViewerModal(true, 'a.png', 5));
  dispatch(setSelectedConversation({ id: 1 }));
  dispatch(reactionsModalActions.opened({ messageId: 'm', tab: '__all__' }));
  dispatch(changeContent({ heading: 'Update', downloadingPercent: 40 }));
  // Only the two passed fields may differ from the closed state. The others must survive the
  // merge.
  expect(modals().downloadingStatusModal).toEqual({
    ...closed.downloadingStatusModal,
    heading: 'Update',
    downloadingPercent: 40,
  });
  reset();
  expect(modals()).toEqual(closed);
});

it('opens the dialog for a new chat with the default settings and no data from the last time', () => {
  const { SEARCH_USER, TOGGLE_START_CHAT_MODAL, UPDATE_PRESENCE_AND_PHOTO } = startChatModalActionTypes;
  // The reference for the end of the test. The search results and the permission set below must
  // not show up in it.
  const clean = modals().startChatModal;
  dispatch({ type: SEARCH_USER, users: [{ id: 4 }, { id: 5 }] });
  // The ID matches only the second entry, so the first must stay without presence and photo.
  dispatch({ type: UPDATE_PRESENCE_AND_PHOTO, id: 5, onlineState: '1_IDLE', photo: 'new.png' });
  expect(modals().startChatModal.recentConversations).toEqual([
    { id: 4 },
    { id: 5, onlineState: '1_IDLE', photo: 'new.png' },
  ]);
  dispatch(selectedSettingsChange('im_permission', 'G'));
  dispatch({ type: TOGGLE_START_CHAT_MODAL, toggle: true });
  // Opening starts from the initial state, so the two search results and the permission "G" are
  // gone and just the open flag differs.
  expect(modals().startChatModal).toEqual({ ...clean, showStartChatModal: true });
});

it('keeps selected people in the order in which they were selected', () => {
  // The numbers surround an address on purpose. A plain object would list 7 before the address,
  // while the Map must still give the address first once 30 is removed.
  for (const id of [30, 'ann@acme.example', 7]) dispatch(setSelectedConversation({ id }));
  dispatch(removeSelectedConversation(30));
  expect([...modals().startChatModal.selectedConversations.keys()]).toEqual(['ann@acme.example', 7]);
});

/**
 * Each image has its own download, so the test can see that stepping changes the download together
 * with the address.
 */
const gallery = ['a', 'b'].map((id) => ({ id, url: `${id}.png`, cacheKey: `image:${id}`, downloadFile: { name: id } }));

it('steps through the images of a message, and forgets them when the viewer closes', () => {
  const closed = modals().imageViewerModal;
  dispatch(toggleImageViewerModal(true, 'a.png', 'a', 'image:a', gallery, 0));
  dispatch(showGalleryImage(1));
  const second = {
    galleryIndex: 1,
    messageId: 'b',
    imageFilePreviewUrl: 'b.png',
    imageCacheKey: 'image:b',
    downloadFile: { name: 'b' },
  };
  expect(modals().imageViewerModal).toMatchObject(second);
  // Index 2 is past the end of a gallery of two, so the second image must remain.
  dispatch(showGalleryImage(2));
  expect(modals().imageViewerModal).toMatchObject(second);
  dispatch(toggleImageViewerModal());
  // Compares the whole state and not just the flag. The call without arguments must also have
  // emptied the address, cache key, message ID, gallery and download.
  expect(modals().imageViewerModal).toEqual(closed);

  // A gallery of one image counts as none. Index 3 is therefore replaced by 0, and the download
  // comes from the last argument.
  dispatch(toggleImageViewerModal(true, 'a.png', 'a', 'image:a', gallery.slice(0, 1), 3, { name: 'own' }));
  expect(modals().imageViewerModal).toMatchObject({ gallery: [], galleryIndex: 0, downloadFile: { name: 'own' } });
});

it('forgets a PDF when its viewer closes', () => {
  const closed = modals().pdfViewerModal;
  dispatch(togglePdfViewerModal(true, 'a.pdf', 'Plan', 5, 'b.pdf', { name: 'Plan' }));
  expect(modals().pdfViewerModal).toMatchObject({ isOpenPdfViewerModal: true, pdfFileId: 5, pdfFileTitle: 'Plan' });
  dispatch(togglePdfViewerModal());
  // The toggle without arguments turns open into closed, and its defaults overwrite the two
  // addresses, the title, the ID and the download.
  expect(modals().pdfViewerModal).toEqual(closed);
});

it('keeps showing the reactions of a message when the server replaces the message’s temporary ID', () => {
  const replaced = { type: 'MESSAGE_PANEL_REPLACE_MESSAGE_ID', oldMessageId: 'pending', newMessageId: '5_9' };
  // Each row holds the thread root and the message ID expected after the replacement. Without a
  // thread root, "pending" becomes "5_9". With root 77 the reactions belong to a reply, and the ID
  // stays "pending".
  for (const [threadRootId, messageId] of [
    [null, '5_9'],
    [77, 'pending'],
  ] as const) {
    // Opening replaces the whole state of this dialog, so the ID from the first round has no
    // effect on the second.
    dispatch(reactionsModalActions.opened({ messageId: 'pending', tab: '__all__', threadRootId }));
    dispatch(replaced);
    expect(modals().reactionsModal.messageId).toBe(messageId);
  }
});

it('the report of who has read a message is cleared when it is opened for another message', () => {
  const { TOGGLE, SET_CONTEXT, SET_REPORT, SET_ERROR } = readReceiptReportTypes;
  const closed = modals().readReceiptReportModal;
  dispatch({ type: SET_CONTEXT, messageId: 'm1', roomId: 4 });
  dispatch({ type: SET_REPORT, report: { pending: [] } });
  dispatch({ type: TOGGLE, toggle: true });
  expect(modals().readReceiptReportModal).toMatchObject({ messageId: 'm1', report: { pending: [] } });
  // An error does not remove the report, so both are present when the next context arrives and
  // both must be cleared by it.
  dispatch({ type: SET_ERROR, error: true });
  // The room is left out here. It must become null and not keep the 4 of the first message.
  dispatch({ type: SET_CONTEXT, messageId: 'm2' });
  expect(modals().readReceiptReportModal).toMatchObject({ messageId: 'm2', roomId: null, report: null, error: false });
  dispatch({ type: TOGGLE, toggle: false });
  expect(modals().readReceiptReportModal).toEqual(closed);
});

it('removes an acknowledged message from the list of important messages, whether its ID is a number or a string', () => {
  dispatch({ type: unreadImportantTypes.SET_MESSAGES, messages: [{ id: '12' }, { id: 13 }] });
  // The number 12 must remove the entry whose ID is the string "12".
  dispatch({ type: unreadImportantTypes.REMOVE_MESSAGE, messageId: 12 });
  expect(modals().unreadImportantMessagesModal.messages).toEqual([{ id: 13 }]);
});

it('the preferences can open on a certain tab, and forget this tab when they close', () => {
  dispatch(togglePreferenceModal(true, '3'));
  expect(modals().settingsPreferenceModal.openOnTab).toBe('3');
  // The tab is passed on closing too, to show that it is ignored then.
  dispatch(togglePreferenceModal(false, '3'));
  expect(modals().settingsPreferenceModal.openOnTab).toBeNull();
});

it('the profile card shows the known name, photo and presence of a person', () => {
  const presence = { onlineState: '0_ONLINE', lookaheadValue: 'Sales' } as const;
  const ann = { id: 5, name: 'Ann', photo: 'a.png', hasDefaultImage: false, ...presence };
  dispatch(initUserProfileModal(5));
  // No details of user 5 are in the store yet, so the card gets empty data and the user counts as
  // deactivated.
  dispatch(getConvAsync(5));
  expect(modals().userProfileModal).toMatchObject({ userId: 5, convData: {}, isDeactivatedUser: true });

  // Closes the card and with it resets the deactivated flag. `getConvAsync` sets this flag to true
  // but does not set it back.
  dispatch(toggleUserProfileModal());
  dispatch(addUpdatePeopleData(ann));
  dispatch(getConvAsync(5));
  // On the card, `id` means the direct chat, so the person's ID is expected as `userId`. There is
  // no chat yet, and the exact comparison also proves that `id` is absent.
  const { id: userId, ...known } = ann;
  expect(modals().userProfileModal).toMatchObject({ userId: null, isDeactivatedUser: false, inProgress: false });
  expect(modals().userProfileModal.convData).toEqual({ userId, ...known });

  // With a direct chat in the store, the card takes its ID and team from the chat. The name still
  // comes from the person, because the chat was created without one.
  dispatch({ type: 'ADD_CHAT', chat: createChatRecord(5, { userId: 5, teamId: 70 }) });
  dispatch(getConvAsync(5));
  expect(modals().userProfileModal.convData).toMatchObject({ id: 'P5', teamId: 70, name: 'Ann', ...presence });
});

it('loads the chats again when the load tester’s panel closes, but not if it was already closed', () => {
  // Returns a plain action, which the store can dispatch without loading anything.
  const loadChatNavigationPanelDataAsync = vi.fn(() => ({ type: 'read' }));
  lateBound.setChatsActions({ loadChatNavigationPanelDataAsync } as never);
  // The first step opens the panel, the second switches it to closed and loads the chats, and the
  // third finds it already closed. This makes exactly one load.
  for (const toggle of [true, undefined, false]) dispatch(toggleQaSimulatorModal(toggle));
  expect(modals().qaSimulatorModal.isOpenQaSimulatorModal).toBe(false);
  expect(loadChatNavigationPanelDataAsync).toHaveBeenCalledTimes(1);
});

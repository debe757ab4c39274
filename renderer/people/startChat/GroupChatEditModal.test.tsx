// @vitest-environment jsdom
import { act } from 'react';
import { expect, it, vi } from 'vitest';
import { authSliceActions } from '../../auth/authSlice';
import { store } from '../../foundation/store/store';
import { pageForTest } from '../../foundation/testing/pageForTest';
import { chatService } from '../../server/chatService/chatService';
import { GroupChatEditModal } from './GroupChatEditModal';
import { initgroupChatEditModal } from './startChatDialogs';

/**
 * Opens the dialog for room 5 as user 7 and chooses a small PNG. The store is filled before
 * rendering, because the dialog copies the name from it only on its first render.
 */
async function choosePhoto() {
  Element.prototype.scrollIntoView = () => {};
  vi.spyOn(chatService, 'getRoomPermissions').mockResolvedValue(undefined as never);
  store.dispatch(authSliceActions.setCredentials({ currentUserId: 7, sessionId: 'token' }));
  store.dispatch(initgroupChatEditModal('', 5));
  await pageForTest()(<GroupChatEditModal />);
  const chooser = document.querySelector('input[type=file]') as HTMLInputElement;
  // The `files` property of an input accepts only a real `FileList`, so it is redefined on this
  // element to hold a plain array.
  Object.defineProperty(chooser, 'files', { value: [new File(['x'], 'tent.png', { type: 'image/png' })] });
  await act(async () => chooser.dispatchEvent(new Event('change', { bubbles: true })));
}
const dialog = () => store.getState().modals.startChatModal;
const clickSave = () =>
  act(async () => document.querySelector<HTMLElement>('[data-testid=channel-dialog-submit]')?.click());

it('saves a photo that is still being loaded for the preview', async () => {
  const savePhoto = vi.spyOn(chatService, 'updateRoomPhoto').mockResolvedValue(undefined as never);
  // With this stub a `FileReader` never reports a result, so the preview is still pending when
  // "Save" is clicked.
  vi.spyOn(FileReader.prototype, 'readAsDataURL').mockReturnValue();
  await choosePhoto();
  await clickSave();
  expect(savePhoto).toHaveBeenCalledOnce();
});

it('keeps the dialog open and shows an error when the photo can’t be saved', async () => {
  const savePhoto = vi.spyOn(chatService, 'updateRoomPhoto').mockRejectedValue({ status: 500 });
  await choosePhoto();
  // Unlike the test above, this one lets the preview finish, so the rejected upload is the only
  // thing that goes wrong.
  await vi.waitFor(() => expect(dialog().teamProfilePicUrl).toContain('data:image/png'));
  await clickSave();
  expect(savePhoto).toHaveBeenCalledOnce();
  await vi.waitFor(() => expect(dialog().isProcessingSubmit).toBe(false));
  expect(dialog()).toMatchObject({ showCreateGroupChatModal: true, teamIdEditGroupChatModal: 5 });
  expect(document.querySelector('[role=alert]')?.textContent).toBe('Something went wrong :(');
});

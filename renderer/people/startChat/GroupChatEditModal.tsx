/*
 * Lets a user edit the photo, the permission settings and, for a channel, the name of one room.
 * The room's id and the displayed photo and settings come from the start chat modal state in the
 * store, while the edits to be sent are collected in the component. Saving sends them one after
 * another: name, photo, settings. A refusal of the name or the photo stops the steps after it and
 * is shown in the form. A group gets a hint in place of the name field, with an offer to turn it
 * into a channel.
 */
import { TextInput } from '@mantine/core';
import { Users } from 'lucide-react';
import { useState } from 'react';
import { flushSync } from 'react-dom';
import { useDispatch, useSelector } from 'react-redux';
import { ChannelAvatar } from '../../channels/ChannelAvatar';
import { openConvertToChannel } from '../../channels/changeChannel';
import { selectCanCreateChannels, selectGroupMemberLimit } from '../../channels/channelsSelectors';
import { CHANNEL_NAME_LENGTH } from '../../channels/create/createChannelForm';
import { ChannelDialog, ChannelForm } from '../../channels/dialogs/ChannelDialog';
import { findChatByRoomId } from '../../chats/store/findChatByRoomId';
import controls from '../../foundation/controls/controls.module.css';
import { Icon } from '../../foundation/controls/Icon';
import { log } from '../../foundation/log/log';
import type { AppDispatch, RootState } from '../../foundation/store/store';
import { fillTemplate } from '../../foundation/text/fillTemplate';
import { translator } from '../../foundation/text/translator';
import { readFileAsDataURL } from '../../foundation/utils/dataUrls';
import { showToast } from '../../foundation/utils/showToast';
import { changeTeamProfilePic, selectedSettingsChange, setIconProps } from '../../modals/startChatModal';
import type { Chat, PermissionCodes } from '../../server/chatAdapters/records';
import { isChannelChat } from '../../server/chatAdapters/roomKinds';
import { editGroupAsync, editGroupPicAsync, renameChannelAsync } from './editGroup';
import styles from './GroupChatEditModal.module.css';
import { GroupPhotoField } from './GroupPhotoField';
import { GroupSettings } from './GroupSettings';
import { toggleCreateGroupChatModal } from './startChatDialogs';

/** Explains that a group can't have a name, and offers to convert the group to a channel. */
function GroupNameHint({ chat }: { chat: Chat }) {
  const dispatch = useDispatch<AppDispatch>();
  const limit = useSelector(selectGroupMemberLimit);
  const canCreateChannels = useSelector(selectCanCreateChannels);
  const makeChannel = () => {
    // This dialog closes first, so that the focus returns to the button that has opened it. The next dialog can then
    // return the focus there too.
    flushSync(() => dispatch(toggleCreateGroupChatModal(false)));
    // `teamId` is sure to be set here, because the button is rendered only when it is.
    dispatch(openConvertToChannel({ roomId: chat.teamId }));
  };
  return (
    <p>
      {fillTemplate('chat_group_shows_members_names', { limit })}{' '}
      {canCreateChannels && chat.isRoomAdmin && chat.teamId && (
        <button type="button" className={controls.link} onClick={makeChannel}>
          {translator.__('chat_make_private_channel_ellipsis')}
        </button>
      )}
    </p>
  );
}

/** Dialog to change the photo and settings of a group or channel. Mounted only while it is open. */
export function GroupChatEditModal() {
  const dispatch = useDispatch<AppDispatch>();
  const state = useSelector(({ modals }: RootState) => modals.startChatModal);
  const { teamIdEditGroupChatModal: roomId, teamName, selectedSettings, isProcessingSubmit } = state;
  // If the room isn't found, `chat` is empty, and neither the hint nor the settings are rendered.
  const chat = useSelector((root: RootState) => findChatByRoomId(root, roomId));
  const isChannel = isChannelChat(chat);
  // The file to upload, or null while the photo is unchanged. The preview is kept apart from it,
  // as a data URL in the store.
  const [photo, setPhoto] = useState<File | null>(null);
  const [photoError, setPhotoError] = useState<string | null>(null);
  // Starts as a copy of the stored name and doesn't follow later changes of it, so that typing
  // isn't overwritten.
  const [name, setName] = useState(teamName);
  const [nameError, setNameError] = useState<string | null>(null);
  /** Only the settings changed here are sent. Sending all of them could undo another admin's changes. */
  const [changedSettings, setChangedSettings] = useState<PermissionCodes>({});

  const choosePhoto = async (file: File) => {
    // The user may click "Save" before a large file has been read for the preview.
    setPhoto(file);
    try {
      dispatch(changeTeamProfilePic(await readFileAsDataURL(file)));
      // While an icon is set, `GroupPhotoField` doesn't show a data URL as a plain image. The icon
      // is removed last, so a file that can't be read leaves the old icon in place.
      dispatch(setIconProps(null));
    } catch (failure) {
      // Forgets the unreadable file, so that a later click on "Save" doesn't upload it.
      setPhoto(null);
      log.error('[StartModals/photo]', failure);
      showToast('something_went_wrong', 'error');
    }
  };
  const save = async () => {
    if (!roomId) return;
    // Spaces around the name don't count as a change: " Sales " with the stored name "Sales" sends
    // no rename. A group skips this step.
    if (isChannel && name.trim() !== teamName) {
      const refusal = await dispatch(renameChannelAsync(roomId, name.trim()));
      // Also runs without a refusal, which clears the message of an earlier attempt.
      setNameError(refusal);
      if (refusal) return;
    }
    // Without a new file this is null. Nothing is uploaded then, and the settings follow directly.
    const refusal = photo && (await dispatch(editGroupPicAsync(photo, roomId)));
    setPhotoError(refusal);
    // Runs even if no setting was changed, with an empty object.
    if (!refusal) await dispatch(editGroupAsync(changedSettings, roomId));
  };
  // Shared by the dialog and the form inside it, so that both see the same submit state and close
  // in the same way.
  const frame = { submitting: isProcessingSubmit, onClose: () => dispatch(toggleCreateGroupChatModal(false)) };

  return (
    <ChannelDialog
      {...frame}
      title={translator.__(isChannel ? 'chat_conversation_settings' : 'edit_group')}
      size="lg"
      testId="edit-group"
    >
      <ChannelForm
        {...frame}
        error={photoError}
        submitLabel={translator.__('save_word')}
        canSubmit={!isChannel || name.trim() !== ''}
        onSubmit={() => void save()}
      >
        <div className={styles.columns}>
          <GroupPhotoField
            photoUrl={state.teamProfilePicUrl}
            iconProps={state.iconProps}
            isFocused={!isChannel}
            onChoose={(file) => void choosePhoto(file)}
          >
            {isChannel ? (
              <ChannelAvatar size="lg" isPublic={chat?.isPublic} look={chat?.channelLook} name={teamName} />
            ) : (
              <Icon icon={Users} size={48} strokeWidth={1.5} />
            )}
          </GroupPhotoField>
          <div className={styles.about}>
            {isChannel && (
              <TextInput
                label={translator.__('chat_channel_name')}
                description={translator.__('chat_channel_name_help_short')}
                inputWrapperOrder={['label', 'input', 'description', 'error']}
                leftSection="#"
                data-autofocus
                error={nameError}
                autoComplete="off"
                dir="auto"
                maxLength={CHANNEL_NAME_LENGTH}
                value={name}
                onChange={({ currentTarget }) => {
                  setName(currentTarget.value);
                  // The refusal was about the previous text, so typing removes it.
                  setNameError(null);
                }}
              />
            )}
            {chat && !isChannel && <GroupNameHint chat={chat} />}
            {chat?.isTeamAdmin && (
              <GroupSettings
                settings={selectedSettings}
                onChange={(code, value) => {
                  // A change goes to two places: this object collects what will be sent, and the
                  // store updates what the dropdowns show. If a setting is changed twice, the last
                  // value wins. One that is put back to its old value is still sent.
                  setChangedSettings({ ...changedSettings, [code]: value });
                  dispatch(selectedSettingsChange(code, value));
                }}
              />
            )}
          </div>
        </div>
      </ChannelForm>
    </ChannelDialog>
  );
}

import { useEffect, useRef, useState } from 'react';
import { useDispatch, useSelector, useStore } from 'react-redux';
import { cutText } from '../../../common/cutText';
import { selectCanCreateChannels, selectGroupMemberLimit } from '../../channels/channelsSelectors';
import { CHANNEL_NAME_LENGTH } from '../../channels/create/createChannelForm';
import { ChannelDialog } from '../../channels/dialogs/ChannelDialog';
import type { ImportResult } from '../../channels/memberImport/importOutcome';
import { MemberImport } from '../../channels/memberImport/MemberImport';
import type { AppDispatch, RootState } from '../../foundation/store/store';
import { fillTemplate } from '../../foundation/text/fillTemplate';
import { translator } from '../../foundation/text/translator';
import { addressesLookedUp } from '../picker/addressLookups';
import { addImportedPeopleToStartChat } from './addImportedPeopleToStartChat';
import { createConversationAsync } from './createConversationAsync';
import { StartChatSearch } from './StartChatSearch';
import { toggleStartChatModal } from './startChatDialogs';
import { toStartChatRequest } from './toStartChatRequest';

/**
 * Room settings and a photo that were imported together with a list of members. They are sent when the conversation is
 * started.
 */
type Carried = Pick<ImportResult, 'settings' | 'photoSignedId'>;

/** Dialog to start a conversation with one or more colleagues. Mounted only while it is open. */
export function StartChatModal() {
  const dispatch = useDispatch<AppDispatch>();
  const store = useStore<RootState>();
  const limit = useSelector(selectGroupMemberLimit);
  const canCreateChannels = useSelector(selectCanCreateChannels);
  const hasPeople = useSelector(({ modals }: RootState) => modals.startChatModal.selectedConversations.size > 0);
  const [failure, setFailure] = useState<string | null>(null);
  const [name, setName] = useState('');
  const [nameError, setNameError] = useState<string | null>(null);
  const [carried, setCarried] = useState<Carried>({ settings: {}, photoSignedId: '' });
  /**
   * The import view that is shown instead of the search. `copy` is true when the people come from another room, and not
   * from a pasted text.
   */
  const [imported, setImported] = useState<{ text: string; copy: boolean } | null>(null);
  const [hasList, setHasList] = useState(false);
  const nameField = useRef<HTMLInputElement>(null);
  /** False after the dialog was closed. A conversation that is created after that is not opened. */
  const isThere = useRef(true);
  useEffect(() => {
    isThere.current = true;
    return () => {
      isThere.current = false;
    };
  }, []);
  const isWaiting = useRef(false);
  const close = () => dispatch(toggleStartChatModal(false));
  const picked = () => store.getState().modals.startChatModal.selectedConversations;

  const takeImport = ({ people, settings, photoSignedId, channelName }: ImportResult) => {
    setImported(null);
    dispatch(addImportedPeopleToStartChat(people));
    setCarried({ settings, photoSignedId });
    setFailure(null);
    if (channelName) {
      setName(cutText(channelName, CHANNEL_NAME_LENGTH));
      setNameError(null);
      return;
    }
    const colleagues = [...picked().values()].filter(({ isGroup }) => isGroup === false);
    if (!canCreateChannels || colleagues.length + 1 <= limit || name) return;
    setNameError(fillTemplate('chat_import_name_needed', { limit }));
    // Focuses the name field after the next rendering, which creates this field but focuses the search field.
    setTimeout(() => nameField.current?.focus(), 0);
  };

  const start = async (chosenName: string) => {
    if (isWaiting.current) return;
    setFailure(null);
    isWaiting.current = true;
    // Typed email addresses must be looked up first. Otherwise, colleagues with these addresses would be left out.
    await addressesLookedUp();
    isWaiting.current = false;
    if (!isThere.current) return;
    const request = {
      ...toStartChatRequest(picked()),
      ...(chosenName && { name: chosenName }),
      import_settings: carried.settings,
      photo_signed_id: carried.photoSignedId,
    };
    await dispatch(createConversationAsync(request, close, setFailure, () => isThere.current));
  };

  return (
    <ChannelDialog
      title={translator.__('chat_new_message')}
      testId="start-chat"
      hasMuch={imported ? hasList : hasPeople || name !== ''}
      // While the user imports members, closing the dialog only returns to the search.
      onClose={() => (imported ? setImported(null) : close())}
    >
      {imported ? (
        <MemberImport
          purpose="conversation"
          layout="modal"
          paste={!imported.copy}
          copy={imported.copy}
          initialText={imported.text}
          onFilled={setHasList}
          onUse={takeImport}
          onClose={() => setImported(null)}
        />
      ) : (
        <StartChatSearch
          name={name}
          nameError={nameError}
          nameRef={nameField}
          failure={failure}
          onName={(next) => {
            setName(next);
            setNameError(null);
          }}
          onImport={(text) => setImported({ text, copy: false })}
          onCopy={() => setImported({ text: '', copy: true })}
          onStart={(chosenName) => void start(chosenName)}
        />
      )}
    </ChannelDialog>
  );
}

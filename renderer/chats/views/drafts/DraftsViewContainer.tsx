/*
 * Lists unsent drafts from three places: the chats in the store, the saved drafts of threads, and
 * the drafts of rooms that the user has left. The last two are read into local state by
 * `readKept`, and `draftEntries` merges them with the chats whenever the store or that state
 * changes. A change to these saved drafts doesn't show up by itself, so code here that changes
 * them must call `readKept` afterwards. What a row offers depends on whether its draft can still
 * be reached in a composer.
 */
import { FilePenLine } from 'lucide-react';
import { useEffect, useState } from 'react';
import { shallowEqual, useDispatch, useSelector } from 'react-redux';
import { type LeftRoom, leftRoomKey, leftRooms } from '../../../composer/drafts/leftRooms';
import { discardDraftAsync, readWholeDraftAsync } from '../../../composer/drafts/serverDrafts';
import { ListPlaceholder } from '../../../foundation/controls/ListPlaceholder';
import { formatWhen } from '../../../foundation/dates/formatWhen';
import { editorHtmlToMarkup, markupToEditorHtml } from '../../../foundation/messageText/editorHtml';
import { selectAccountKey } from '../../../foundation/session/sessionLife';
import type { AppDispatch, RootState } from '../../../foundation/store/store';
import { translator } from '../../../foundation/text/translator';
import { copyWithToast } from '../../../foundation/utils/copyWithToast';
import { showToast } from '../../../foundation/utils/showToast';
import { selectChatId } from '../../../navigation/selectChatId';
import { discardReplyDraft } from '../../../threads/replyDrafts';
import { readThreadDrafts, type ThreadDrafts } from '../../../threads/threadDrafts';
import { countLabel } from '../../wording/countLabel';
import { openThreadFromCard } from '../openFromView';
import { ChatPicture } from '../shared/ChatPicture';
import { ChatViewPane } from '../shared/ChatViewPane';
import { RowAction } from '../shared/RowAction';
import listStyles from '../shared/ViewList.module.css';
import { ViewRow } from '../shared/ViewRow';
import { type DraftEntry, draftEntries } from './draftEntries';

/**
 * In the order of the last two parameters of `draftEntries`, because the pair is spread into that
 * call.
 */
type SavedDrafts = [ThreadDrafts, LeftRoom[]];

/**
 * `draftEntries` builds new objects on each run, so without this comparison each change in the
 * store would render the view again. Comparing one level deep is enough, because the fields of an
 * entry are plain values.
 */
const isSame = (one: DraftEntry[], other: DraftEntry[]): boolean =>
  one.length === other.length && one.every((entry, at) => shallowEqual(entry, other[at]));

/**
 * The closed composer comes first, because its notice says why the draft can't be sent. A
 * `rootServerId` of 0 doesn't belong to a thread, so it gets no thread label.
 */
function metaOf({ isRoomLeft, isClosed, notice, rootServerId }: DraftEntry): string | undefined {
  if (isClosed) return notice;
  if (isRoomLeft) return translator.__('chat_mention_room_left');
  return rootServerId ? translator.__('chat_drafts_in_thread') : undefined;
}

export function DraftsViewContainer() {
  const dispatch = useDispatch<AppDispatch>();
  const account = useSelector(selectAccountKey) ?? '';
  // Used only to run the effect again: when a chat is added or removed, a draft may have to move
  // between the kept ones and those of the chats.
  const rooms = useSelector((state: RootState) => state.chats.byId.size);
  const [kept, setKept] = useState<SavedDrafts>([{}, []]);
  const readKept = () => setKept([readThreadDrafts(account, Date.now()), leftRooms.all(account)]);
  // When this view replaces an open thread, the thread saves its draft. The effect runs after that, so this view lists
  // the draft too.
  // biome-ignore lint/correctness/useExhaustiveDependencies: the saved drafts change with these values
  useEffect(readKept, [account, rooms]);
  const drafts = useSelector((state: RootState) => draftEntries(state, ...kept), isSame);
  // Both null and 0 lead to the chat itself. Rows of rooms that the user has left get no `onOpen`,
  // so their empty `chatId` isn't used here.
  const open = ({ chatId, roomId, rootServerId }: DraftEntry) =>
    void dispatch(rootServerId ? openThreadFromCard({ roomId, rootServerId }) : selectChatId(chatId));
  /**
   * Deletes the draft. The user may be unable to do this in the composer, for example because they have left the room.
   */
  const discard = ({ chatId, roomId, rootServerId, isClosed }: DraftEntry) => {
    // Closed drafts come from the chats in the store, not from the kept ones, so `readKept` isn't
    // needed after this.
    if (isClosed) {
      void dispatch(discardDraftAsync(chatId, roomId));
      return;
    }
    // Null and 0 both end up here as a draft of the room. The record is kept with its other fields
    // and only its texts are emptied, which is enough, because `draftEntries` leaves out entries
    // without text.
    const left = leftRooms.read(account, leftRoomKey(roomId));
    // The key has the same form as the places in the thread drafts: thread 345 in room 12 is
    // `12:345`.
    if (rootServerId) dispatch(discardReplyDraft(`${roomId}:${rootServerId}`));
    else if (left) leftRooms.keep(account, leftRoomKey(roomId), { ...left, body: '', corrections: '' });
    // Without this, the deleted draft would stay in the list until the account or the number of
    // chats changes.
    readKept();
  };
  /** Copies the whole draft. The row may show only its beginning, so the rest is loaded first. */
  const copy = async ({ chatId, roomId, isClosed, text }: DraftEntry) => {
    // Only a closed draft can be shown as a preview. The text of the other rows was made from the
    // whole body.
    const whole = isClosed ? await dispatch(readWholeDraftAsync(chatId, roomId)) : text;
    // Null means that the draft couldn't be loaded, so nothing is copied. A loaded draft is still
    // markup and is turned into plain text first, while `text` already is plain.
    if (whole === null) showToast('something_went_wrong', 'error');
    else await copyWithToast(isClosed ? editorHtmlToMarkup(markupToEditorHtml(whole)).text : whole, null);
  };
  // Compares with null, because 0 marks the draft of a left room, which needs these buttons too.
  // An ordinary chat draft has none, since the user can change it in the composer.
  const actionsOf = (draft: DraftEntry) =>
    (draft.rootServerId !== null || draft.isClosed) && (
      <>
        <RowAction onClick={() => void copy(draft)}>{translator.__('copy_word')}</RowAction>
        <RowAction onClick={() => discard(draft)}>{translator.__('delete_word')}</RowAction>
      </>
    );
  const heading = translator.__('chat_drafts');
  return (
    <ChatViewPane
      icon={FilePenLine}
      heading={heading}
      count={drafts.length > 0 ? countLabel(drafts.length, 'chat_drafts_count_one', 'chat_drafts_count') : null}
    >
      {drafts.length === 0 && (
        <ListPlaceholder state="empty" icon={FilePenLine} text={translator.__('chat_drafts_empty')} />
      )}
      <ul className={listStyles.list} aria-label={heading}>
        {drafts.map((draft) => (
          <ViewRow
            key={draft.key}
            picture={<ChatPicture chatId={draft.chatId} name={draft.name} size={36} />}
            name={draft.name}
            meta={metaOf(draft)}
            time={formatWhen(draft.at)}
            actions={actionsOf(draft)}
            onOpen={draft.isRoomLeft ? undefined : () => open(draft)}
          >
            {draft.text}
          </ViewRow>
        ))}
      </ul>
    </ChatViewPane>
  );
}

import { createSelector } from '@reduxjs/toolkit';
import { selectCurrentUserId, selectDomain } from '../../auth/authSelectors';
import type { RootState } from '../../foundation/store/store';
import { type MemberNamer, selectMemberNamer } from '../../realtime/state/selectMemberNamer';
import type { Message, Person } from '../../server/chatAdapters/records';
import { selectOpenChat } from './messageActionContext';
import { selectMessageDownloads } from './messageDownloads';
import { hasAttachment } from './messageRowValues';
import { senderRecord } from './parts/senderRecord';

/**
 * What a row needs from the store in addition to its message. Keep these values few, because every row compares them
 * after each change in the store.
 */
export interface MessageRowState {
  isOwn: boolean;
  authorName: string;
  isEditingInline: boolean;
  isHighlighted: boolean;
  /** True while the user selects messages to delete. */
  isSelecting: boolean;
  canSelect: boolean;
  domain: string;
  reader: Partial<Pick<Person, 'id' | 'mention' | 'isRestricted'>>;
  /**
   * Returns the names to show for mentioned people. Null when the message has neither mentions nor a forwarded text,
   * which may contain some.
   */
  mentionNamer: MemberNamer | null;
  downloads: Record<string, number> | undefined;
}

const selectReaderRecord = (state: RootState) => state.peopleData.peopleById.get(selectCurrentUserId(state));

/** Returns the signed-in user without the online status, which changes often and would render all rows again. */
const selectReader = createSelector(
  [
    (state: RootState) => Number(selectCurrentUserId(state)),
    (state: RootState) => selectReaderRecord(state)?.mention,
    (state: RootState) => selectReaderRecord(state)?.isRestricted,
  ],
  (id, mention, isRestricted) => ({ id, mention, isRestricted }),
);

const hasTags = ({ mentionTags, forwardedFrom }: Message): boolean =>
  Boolean(forwardedFrom) || (mentionTags !== null && Object.keys(mentionTags).length > 0);

export function mapMessageRowState(state: RootState, msg: Message): MessageRowState {
  const chat = selectOpenChat(state);
  const edit = state.modals.editMessageModal;
  const isOwn = String(selectCurrentUserId(state)) === String(msg.userId);
  const isSelecting = chat?.isDeleteMsgsUIOn === true;
  const canDelete = chat?.canDeleteOtherMessage || (isOwn && chat?.canDeleteSelfMessage);
  return {
    isOwn,
    authorName: isOwn ? '' : senderRecord(state.peopleData.peopleById, msg).name,
    isEditingInline:
      edit.isOpenEditMessageModal && edit.editMessageData?.inline === true && edit.editMessageData.id === msg.id,
    isHighlighted: chat?.highlightMessageId === msg.id,
    isSelecting,
    canSelect: isSelecting && canDelete === true,
    domain: selectDomain(state),
    reader: selectReader(state),
    mentionNamer: hasTags(msg) ? selectMemberNamer(state, msg.teamId ?? chat?.teamId) : null,
    downloads: hasAttachment(msg) ? selectMessageDownloads(state, msg.id) : undefined,
  };
}

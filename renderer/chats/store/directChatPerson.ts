import type { Table } from '../../foundation/store/Table';
import { fillTemplate } from '../../foundation/text/fillTemplate';
import { translator } from '../../foundation/text/translator';
import type { ShownPerson } from '../../people/rows/UserRow';
import type { Chat, Person } from '../../server/chatAdapters/records';
import { nonBlankOrNull } from '../../server/chatAdapters/valueRules';
import { noteToSelfTitle } from './noteToSelf';

function untitledLabel({ teamId }: Chat): string {
  return teamId ? fillTemplate('chat_untitled_with_id', { id: teamId }) : translator.__('chat');
}

/** Returns how the user appears in the chat with themselves, without a status message. */
export function noteToSelfPerson(userId: number | null, person: Person | undefined): ShownPerson {
  return {
    ...person,
    id: userId ?? 0,
    name: noteToSelfTitle(person?.name),
    avatarName: person?.name ?? '',
    photo: person?.photo || null,
    hasDefaultImage: person?.hasDefaultImage ?? true,
    statusMsg: '',
    lookaheadValue: '',
    customStatusData: null,
  };
}

/** Returns the other user of a direct chat. If their profile is not loaded, the name and photo come from the chat. */
export function shownPersonOf(chat: Chat, person: Person | undefined): ShownPerson {
  if (chat.isNoteToSelf) return noteToSelfPerson(chat.userId, person);
  if (person) return person;
  const photo = chat.photo || chat.imageUrl || null;
  return {
    id: chat.userId ?? 0,
    name: nonBlankOrNull(chat.name) ?? nonBlankOrNull(chat.topic) ?? untitledLabel(chat),
    photo,
    hasDefaultImage: !photo,
    onlineState: '9_OFFLINE',
    lookaheadValue: chat.lookaheadValue,
    statusMsg: '',
    customStatusData: null,
  };
}

export const directChatPerson = (chat: Chat | undefined, peopleById: Table<Person>): ShownPerson | null =>
  chat && !chat.isGroupChat ? shownPersonOf(chat, peopleById.get(chat.userId)) : null;

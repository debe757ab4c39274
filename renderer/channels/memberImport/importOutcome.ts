import { fillTemplate } from '../../foundation/text/fillTemplate';
import { translator } from '../../foundation/text/translator';
import type { ImportPerson, MemberImportPreview, PermissionCodes } from '../../server/chatAdapters/records';
import { type ImportPurpose, type ImportSelection, importListName, pickedImportPeople } from './importSelection';

export interface ImportResult {
  people: ImportPerson[];
  /** Empty when the list has no name, or when the user does not want to use it. */
  channelName: string;
  listName: string;
  topic: string;
  visibility: 'public' | 'private' | '';
  settings: PermissionCodes;
  photoSignedId: string;
}

interface ImportOutcome {
  /** Describes the result, for example "This will be a direct message." */
  text: string;
  blocked?: boolean;
  /**
   * True when the name of the list must be used, because there are too many people for a group and a channel needs a
   * name.
   */
  nameForced?: boolean;
}

const counted = (count: number, one: string, many: string) =>
  count === 1 ? translator.__(one) : fillTemplate(many, { count });

function conversationOutcome(review: MemberImportPreview, selection: ImportSelection, count: number): ImportOutcome {
  const { groupMemberLimit: limit, canCreateChannels } = review.conversation;
  const total = count + 1;
  const name = importListName(review);
  if (total > limit && canCreateChannels) {
    return { text: fillTemplate('chat_import_outcome_over_channel', { count: total }), nameForced: name !== '' };
  }
  if (total > limit) {
    return { text: fillTemplate('chat_import_outcome_too_many', { limit, over: total - limit }), blocked: true };
  }
  if (name && selection.useName && canCreateChannels) {
    return { text: fillTemplate('chat_import_outcome_named', { name }) };
  }
  if (count === 1) return { text: translator.__('chat_import_outcome_dm') };
  return { text: fillTemplate('chat_import_outcome_group', { count: total }) };
}

export function importOutcome(
  review: MemberImportPreview,
  selection: ImportSelection,
  purpose: ImportPurpose,
): ImportOutcome {
  const count = pickedImportPeople(review, selection).length;
  if (count === 0) return { text: translator.__('chat_import_pick_at_least_one'), blocked: true };
  if (purpose === 'conversation') return conversationOutcome(review, selection, count);
  if (purpose === 'channel') {
    return { text: counted(count, 'chat_import_outcome_channel_one', 'chat_import_outcome_channel_n') };
  }
  const { roomType, memberCount, groupMemberLimit: limit } = review.conversation;
  if (roomType === 'group' && memberCount + count > limit) {
    return { text: fillTemplate('chat_import_outcome_room_over', { limit }) };
  }
  return { text: counted(count, 'chat_import_outcome_room_one', 'chat_import_outcome_room_n') };
}

export function toImportResult(
  review: MemberImportPreview,
  selection: ImportSelection,
  purpose: ImportPurpose,
): ImportResult {
  const { list, settings, photo } = review;
  const people = pickedImportPeople(review, selection);
  // Only the people are added to an existing room. Its name, settings and photo stay the same.
  if (purpose === 'room') {
    return { people, channelName: '', listName: list.name, topic: '', visibility: '', settings: {}, photoSignedId: '' };
  }
  const usesName = selection.useName || importOutcome(review, selection, purpose).nameForced;
  const usesSettings = selection.useSettings && settings !== null && settings.carried.length > 0;
  return {
    people,
    channelName: usesName ? importListName(review) : '',
    listName: list.name,
    topic: list.description,
    visibility: list.visibility,
    settings: usesSettings ? { ...settings.values } : {},
    photoSignedId: photo?.status === 'ready' && selection.usePhoto ? photo.signedId : '',
  };
}

import type { PickedEntries } from '../../modals/pickerEntries';
import type { StartChatRequest } from './createConversationAsync';

/** Converts the chosen entries to the fields of a request. For email addresses, `isGroup` is undefined. */
export function toStartChatRequest(
  selection: PickedEntries,
): Pick<StartChatRequest, 'add_member_ids' | 'group_ids' | 'member_email_ids'> {
  const entries = [...selection.values()];
  const ids = (isGroup: boolean) => entries.filter((entry) => entry.isGroup === isGroup).map(({ id }) => String(id));
  return {
    add_member_ids: ids(false),
    group_ids: ids(true),
    member_email_ids: entries.filter(({ isGroup }) => isGroup === undefined).map(({ id, name }) => name ?? String(id)),
  };
}

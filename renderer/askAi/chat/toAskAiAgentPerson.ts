import { versionedAssetUrl } from '../../foundation/addresses';
import type { Person } from '../../server/chatAdapters/records';

/** The user account with which the assistant writes in chats. */
export interface AskAiChatAccount {
  id: number | string;
  name?: string | null;
  avatar_url?: string | null;
  avatar_updated_at?: number | null;
}

const askAiSparkleIcon = Object.freeze({
  class: 'fa-sparkles',
  background: 'var(--accent-surface)',
  color: 'var(--accent-text)',
});

/** Creates a person record for the assistant, so that its messages show a name and an avatar. */
export function toAskAiAgentPerson(account: AskAiChatAccount) {
  const { id, name, avatar_url: avatar, avatar_updated_at: version } = account;
  return {
    id: Number(id),
    name: name || 'Ask AI',
    photo: avatar ? versionedAssetUrl(avatar, version) : null,
    hasDefaultImage: !avatar,
    iconProps: avatar ? null : { ...askAiSparkleIcon },
  } satisfies Partial<Person>;
}

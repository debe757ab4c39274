import type { Conf } from '../../foundation/config/Conf';
import type { Person } from '../../server/chatAdapters/records';

type Rule = Partial<Pick<Conf, 'AdhocChatCreator' | 'GroupChatsEnabled' | 'AllowPrivateChats'>>;
type Who = Partial<Pick<Person, 'type' | 'intranet_admin'>> | null | undefined;

/**
 * True when the company lets this person start chats. The rule "S" allows only staff, and "DI" only staff and admins.
 * All other rules allow everyone.
 */
function canCreateAdhocChats(person: Who, rule: Rule['AdhocChatCreator']): boolean {
  if (rule === 'S') return person?.type === 'S';
  return rule !== 'DI' || person?.type === 'S' || person?.intranet_admin === true;
}

export const canStartNewChat = (conf: Rule, person: Who): boolean =>
  canCreateAdhocChats(person, conf.AdhocChatCreator) &&
  conf.GroupChatsEnabled !== false &&
  conf.AllowPrivateChats !== false;

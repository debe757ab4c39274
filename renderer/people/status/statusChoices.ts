import { AtSign, Bell, BellOff, type LucideIcon } from 'lucide-react';
import type { NotifyLevel } from '../../server/chatAdapters/records';

interface NotifyLevelOption {
  level: NotifyLevel;
  icon: LucideIcon;
  labelKey: string;
  hintKey: string;
}

/** What a conversation may notify of, in the order of the menus. */
export const notifyLevelOptions: readonly NotifyLevelOption[] = [
  { level: 'all', icon: Bell, labelKey: 'chat_notify_all', hintKey: 'chat_notify_all_hint' },
  { level: 'mentions', icon: AtSign, labelKey: 'chat_notify_mentions', hintKey: 'chat_notify_mentions_hint' },
  { level: 'none', icon: BellOff, labelKey: 'chat_notify_none', hintKey: 'chat_notify_none_hint' },
];

/*
 * Maps an icon name from the server to a Lucide icon and draws it.
 */
import {
  BookOpen,
  Bot,
  ChartColumn,
  HeartHandshake,
  type LucideIcon,
  MessagesSquare,
  Pen,
  Store,
  Users,
} from 'lucide-react';
import { Icon } from '../../foundation/controls/Icon';

/** The server names icons of another set. */
const icons: Record<string, LucideIcon> = {
  'fa-book': BookOpen,
  'fa-chart-bar': ChartColumn,
  'fa-comments': MessagesSquare,
  'fa-hands-helping': HeartHandshake,
  'fa-pen': Pen,
  'fa-store': Store,
  'fa-users': Users,
};

/**
 * Only the last word counts: 'fas fa-pen' gives Pen, while an empty or unlisted name gives Bot.
 */
export const AgentIcon = ({ name = '', size = 16 }: { name?: string; size?: number }) => (
  <Icon icon={icons[name.split(' ').at(-1) ?? ''] ?? Bot} size={size} />
);

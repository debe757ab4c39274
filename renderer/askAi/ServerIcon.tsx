import {
  BookOpen,
  Bot,
  CalendarDays,
  ChartColumn,
  FileText,
  HeartHandshake,
  type LucideIcon,
  MessageCircle,
  Pen,
  Store,
  User,
  Users,
} from 'lucide-react';
import { Icon } from '../foundation/controls/Icon';

/** Maps the server's icon names, which come from another icon set. */
const icons = new Map<string, LucideIcon>([
  ['fa-book', BookOpen],
  ['fa-calendar', CalendarDays],
  ['fa-chart-bar', ChartColumn],
  ['fa-comments', MessageCircle],
  ['fa-file', FileText],
  ['fa-hands-helping', HeartHandshake],
  ['fa-pen', Pen],
  ['fa-store', Store],
  ['fa-user', User],
  ['fa-users', Users],
]);

interface ServerIconProps {
  name?: string;
  size?: number;
  /** Shown when the name is unknown. */
  otherwise?: LucideIcon;
}

export const ServerIcon = ({ name = '', size = 16, otherwise = Bot }: ServerIconProps) => (
  <Icon icon={icons.get(name.split(' ').at(-1) ?? '') ?? otherwise} size={size} />
);

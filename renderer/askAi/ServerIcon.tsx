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

/** Maps the server's icon names, such as "fa-book", to the app's own icons. */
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
  /** Icon for an unknown `name`. Default: `Bot`. */
  otherwise?: LucideIcon;
}

export const ServerIcon = ({ name = '', size = 16, otherwise = Bot }: ServerIconProps) => (
  <Icon icon={icons.get(name.split(' ').at(-1) ?? '') ?? otherwise} size={size} />
);

import type { LucideIcon } from 'lucide-react';
import { selectAppAccessible, selectRailAppKeys } from '../../bootstrap/bootstrapSelectors';
import type { AppThunk, RootState } from '../../foundation/store/store';
import type { RailAppKey } from '../../server/apiSchemas/desktop';

export const RAIL_BUTTON_ORDER: readonly RailAppKey[] = [
  'chat',
  'home',
  'ask_ai',
  'ai_notepad',
  'recorder',
  'drive',
  'people',
  'calendar',
];

export interface RailSlot {
  key: RailAppKey;
  icon: LucideIcon;
  label: string;
  testId: string;
  /** Whether the app shows while no rail of the server says so. */
  isAvailable: (state: RootState) => boolean;
  isOpen: (state: RootState) => boolean;
  badge?: (state: RootState) => number;
  open: () => AppThunk;
}

/** The apps that this client has. An app adds its own entry; one without an entry has no button. */
const slots: readonly RailSlot[] = [];

/** The buttons in the server's order; without a rail each app decides by its own configuration. */
export function railButtonsShown(state: RootState): RailSlot[] {
  return (selectRailAppKeys(state) ?? RAIL_BUTTON_ORDER).flatMap((key) => {
    const slot = slots.find((entry) => entry.key === key);
    const isShown = slot && (selectAppAccessible(key)(state) ?? slot.isAvailable(state));
    return slot && isShown ? [slot] : [];
  });
}

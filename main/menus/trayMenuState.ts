import type { Tray } from 'electron';
import type { TrayActions } from './trayActions';

interface NextMeeting {
  title: string;
  /** When the meeting begins, as text for the menu: "Now" or a time. */
  when: string;
  joinUrl: string | null;
}

interface RecentChat {
  id: string;
  name: string;
}

/** True for each action that the main page can perform now. The menus hide or disable the others. */
export interface MenuFeatures {
  newMessage: boolean;
  askAi: boolean;
  newNote: boolean;
  recordMeeting: boolean;
}

const noFeatures: Readonly<MenuFeatures> = {
  newMessage: false,
  askAi: false,
  newNote: false,
  recordMeeting: false,
};

export interface TrayMenuState {
  tray: Tray | null;
  actions: TrayActions | null;
  offersUpdates: boolean;
  brandName: string;
  update: { ready: boolean; held: boolean };
  isLoggedIn: boolean;
  clipsEnabled: boolean;
  features: MenuFeatures;
  recentChats: RecentChat[];
  nextMeeting: NextMeeting | null;
  quickNote: boolean;
  /** True while a meeting is being recorded. `clipsRecording` is the same for a screen recording. */
  recording: boolean;
  clipsRecording: boolean;
}

/**
 * The state that the tray menu, the dock menu and the application menu show. It is kept when the main window closes.
 */
export const trayMenuState: TrayMenuState = {
  tray: null,
  actions: null,
  offersUpdates: false,
  brandName: '',
  update: { ready: false, held: false },
  isLoggedIn: false,
  clipsEnabled: true,
  features: noFeatures,
  recentChats: [],
  nextMeeting: null,
  quickNote: false,
  recording: false,
  clipsRecording: false,
};

const listeners = new Set<(changed: (keyof TrayMenuState)[]) => void>();

export const onMenuStateChanged = (listener: (changed: (keyof TrayMenuState)[]) => void): void =>
  void listeners.add(listener);

/**
 * Changes the state that the menus show. Does nothing if all values are the same, because pages report their state
 * repeatedly.
 */
export function changeMenuState(changes: Partial<TrayMenuState>): void {
  const changed = (Object.keys(changes) as (keyof TrayMenuState)[]).filter(
    (name) => JSON.stringify(changes[name]) !== JSON.stringify(trayMenuState[name]),
  );
  if (changed.length === 0) return;
  Object.assign(trayMenuState, changes);
  for (const listener of listeners) listener(changed);
}

export function setTrayLoggedIn(isLoggedIn: boolean, { clipsEnabled }: { clipsEnabled?: boolean } = {}): void {
  changeMenuState({
    isLoggedIn,
    ...(clipsEnabled !== undefined && { clipsEnabled }),
    ...(!isLoggedIn && { features: noFeatures, recentChats: [], nextMeeting: null, quickNote: false }),
  });
}

export const setMeetingRecording = (recording: boolean): void => changeMenuState({ recording });
export const setClipsRecording = (clipsRecording: boolean): void => changeMenuState({ clipsRecording });
export const setQuickNoteAvailable = (quickNote: boolean): void => changeMenuState({ quickNote });

import type { RootState } from '../foundation/store/store';

/** True when an app fills the window, so that the selected chat is not visible. */
export const isAppOverChats = ({ navigation }: Pick<RootState, 'navigation'>): boolean =>
  navigation.showNotepadPanel ||
  navigation.showAskAiPanel ||
  navigation.showClipsPanel ||
  navigation.showDrivePanel ||
  navigation.showHomePanel ||
  navigation.showCalendarPanel;

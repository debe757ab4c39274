import type { RootState } from '../foundation/store/store';

/** True when an app fills the window and hides the selected chat. */
export const isAppOverChats = ({ navigation }: Pick<RootState, 'navigation'>): boolean =>
  navigation.showNotepadPanel ||
  navigation.showAskAiPanel ||
  navigation.showClipsPanel ||
  navigation.showDrivePanel ||
  navigation.showHomePanel ||
  navigation.showCalendarPanel;

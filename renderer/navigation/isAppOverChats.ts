import type { RootState } from '../foundation/store/store';

/** An app fills the window: the chat that is selected doesn't show behind it. */
export const isAppOverChats = ({ navigation }: Pick<RootState, 'navigation'>): boolean =>
  navigation.showNotepadPanel ||
  navigation.showAskAiPanel ||
  navigation.showClipsPanel ||
  navigation.showDrivePanel ||
  navigation.showHomePanel ||
  navigation.showCalendarPanel;

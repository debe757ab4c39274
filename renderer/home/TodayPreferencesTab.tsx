export function TodayPreferencesTab() {
  return null;
}

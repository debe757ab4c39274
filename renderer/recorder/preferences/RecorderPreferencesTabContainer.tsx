export function RecorderPreferencesTabContainer() {
  return null;
}

const names: ReadonlyMap<string, string> = new Map([
  ['zoom', 'Zoom'],
  ['zoom-web', 'Zoom'],
  ['teams', 'Microsoft Teams'],
  ['teams-web', 'Microsoft Teams'],
  ['meet', 'Google Meet'],
  ['webex', 'Webex'],
  ['slack', 'Slack'],
  ['discord', 'Discord'],
  ['skype', 'Skype'],
]);

/** What people call the program in which a call runs. */
export const meetingAppDisplayName = (app: unknown): string | null =>
  (typeof app === 'string' && names.get(app.trim().toLowerCase())) || null;

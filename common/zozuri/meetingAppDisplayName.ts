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

/** Returns "Microsoft Teams" for "teams-web", for example. Null for an unknown app. */
export const meetingAppDisplayName = (app: unknown): string | null =>
  (typeof app === 'string' && names.get(app.trim().toLowerCase())) || null;

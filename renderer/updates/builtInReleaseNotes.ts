/** The notes of this build and of those before it. The running version takes the place of `current`'s own. */
export const builtInReleaseNotes = {
  current: {
    version: '1.0.0',
    channel: 'production',
    date: '2026-12-23',
    notes: {
      en: {
        summary: 'The first release of the desktop client.',
        new: [
          'Sign in with your work e-mail, by password or with your company’s single sign-on.',
          'Chat with people, groups and channels, with threads, reactions, polls, files and voice messages.',
          'Find people and messages, and jump to any conversation with Ctrl+K.',
          'Capture your screen, record it, edit both, and share them from the Recorder.',
        ],
        improved: [],
        fixed: [],
      },
    },
  },
  history: [],
};

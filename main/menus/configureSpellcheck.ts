/*
 * Picks spelling dictionaries for the user's languages and applies them to an Electron session.
 * The choice depends only on its three arguments, which the setup function reads from the app and
 * the session. macOS skips the choice, because its own spelling checker detects the language.
 */
import { app, type Session, session } from 'electron';
import { stackOf } from '../guarded';
import { hostLog } from '../hostLog';

/**
 * Returns the available dictionaries for the user's languages, in the order of preference. US English is always
 * included if it is available.
 */
export function chooseSpellcheckLanguages(
  preferred: readonly string[],
  locale: string,
  available: readonly string[],
): string[] {
  const chosen = [...preferred, locale].map((language) => {
    if (available.includes(language)) return language;
    const [base = ''] = language.split('-');
    // Falls back to the first dictionary of the same base language: "de-AT" becomes "de", which
    // matches "de-DE".
    return base && available.find((offered) => offered === base || offered.startsWith(`${base}-`));
  });
  // The set keeps the first place of each duplicate, so "en-US" comes last unless the user prefers
  // it. The filter drops languages without a match.
  return [...new Set([...chosen, 'en-US'])].filter((language): language is string =>
    Boolean(language && available.includes(language)),
  );
}

export function configureSpellcheck(pages: Session = session.defaultSession): void {
  try {
    pages.setSpellCheckerEnabled(true);
    if (process.platform !== 'darwin') {
      const languages = chooseSpellcheckLanguages(
        app.getPreferredSystemLanguages(),
        app.getLocale(),
        pages.availableSpellCheckerLanguages,
      );
      // With an empty list, the languages that the session already has stay in place.
      if (languages.length > 0) pages.setSpellCheckerLanguages(languages);
      hostLog.info(`[spellcheck] languages = ${languages.join(', ') || '(none supported)'}`);
    }
    pages.on('spellcheck-dictionary-download-failure', (_event, language) =>
      hostLog.error(`[spellcheck] dictionary download FAILED for ${language} — no words will be flagged`),
    );
    pages.on('spellcheck-dictionary-download-success', (_event, language) =>
      hostLog.info(`[spellcheck] dictionary downloaded for ${language}`),
    );
  } catch (error) {
    // A failed setup is logged and not thrown, so the caller carries on without it.
    hostLog.error(`[spellcheck] configure failed: ${stackOf(error)}`);
  }
}

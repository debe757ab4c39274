/** The system's language and region, for example en-US. `LC_TIME` and `LC_NUMERIC` are ignored. */
export const systemLocale = (): string => Intl.DateTimeFormat().resolvedOptions().locale;

/** Returns the user's languages from the system settings, the preferred one first. */
export function preferredLanguages(env: NodeJS.ProcessEnv = process.env): string[] {
  const { LANGUAGE, LC_ALL, LC_MESSAGES, LANG } = env;
  const languages = (LANGUAGE || LC_ALL || LC_MESSAGES || LANG || '')
    .split(':')
    .map((code) => code.replace(/[.@].*/, '').replace('_', '-'))
    // Excludes "C" and "POSIX", which don't stand for a language.
    .filter((code) => /^[a-z]{2,3}(-|$)/.test(code));
  return languages.length > 0 ? languages : [systemLocale()];
}

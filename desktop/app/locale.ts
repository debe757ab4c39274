/** As the system formats dates and numbers. */
export const systemLocale = (): string => Intl.DateTimeFormat().resolvedOptions().locale;

/** The languages that the person set in the system, the preferred one first. */
export function preferredLanguages(env: NodeJS.ProcessEnv = process.env): string[] {
  const { LANGUAGE, LC_ALL, LC_MESSAGES, LANG } = env;
  const languages = (LANGUAGE || LC_ALL || LC_MESSAGES || LANG || '')
    .split(':')
    .map((code) => code.replace(/[.@].*/, '').replace('_', '-'))
    // What is left are "C" and "POSIX", which are no languages.
    .filter((code) => /^[a-z]{2,3}(-|$)/.test(code));
  return languages.length > 0 ? languages : [systemLocale()];
}

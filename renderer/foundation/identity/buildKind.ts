/** Set by the build: the browser build of the same page has no bridge and no log file. */
export const isDesktopBuild: boolean = import.meta.env.VITE_BROWSER_BUILD !== 'true';

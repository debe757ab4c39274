/** False in the browser build of the page, which has no bridge and no log file. */
export const isDesktopBuild: boolean = import.meta.env.VITE_BROWSER_BUILD !== 'true';

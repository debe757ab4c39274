/**
 * Does nothing, because only Chromium's own schemes can load pages here. The app's schemes are for links in other
 * programs.
 */
export const protocol = {
  registerSchemesAsPrivileged(_schemes: object[]): void {},
};

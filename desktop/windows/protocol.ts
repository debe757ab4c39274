/** Only Chromium's own schemes can carry pages here; those of the host are links from outside. */
export const protocol = {
  registerSchemesAsPrivileged(_schemes: object[]): void {},
};

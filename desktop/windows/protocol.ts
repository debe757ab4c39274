/**
 * Does nothing, because Chromium can load pages only from its own schemes here. The app's schemes are used only for
 * links in other programs.
 */
export const protocol = {
  registerSchemesAsPrivileged(_schemes: object[]): void {},
};

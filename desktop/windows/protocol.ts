/** Does nothing. The app's own address schemes are used only for links in other programs, and never to load a page. */
export const protocol = {
  registerSchemesAsPrivileged(_schemes: object[]): void {},
};

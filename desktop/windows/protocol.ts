/**
 * Does nothing, because the app's own address schemes never load a page. They are used only for links in other
 * programs.
 */
export const protocol = {
  registerSchemesAsPrivileged(_schemes: object[]): void {},
};

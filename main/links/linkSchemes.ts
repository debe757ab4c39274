export const LINK_SCHEMES: readonly string[] = ['zazizivirudivova'];
export function registerLinkSchemes(): void {}

// biome-ignore lint/suspicious/noExplicitAny: replaced by the real object
export const globalShortcut: any = {};

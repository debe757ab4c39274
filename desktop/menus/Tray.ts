// biome-ignore lint/suspicious/noExplicitAny: replaced by the real class
export const Tray: any = class {};

// biome-ignore lint/suspicious/noExplicitAny: replaced by the real class
export const Menu: any = class {};
// biome-ignore lint/suspicious/noExplicitAny: replaced by the real class
export const MenuItem: any = class {};

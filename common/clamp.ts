/** Returns `value`, but at least `least` and at most `most`. If `least` is larger than `most`, returns `most`. */
export const clamp = (value: number, least: number, most: number): number => Math.min(Math.max(value, least), most);

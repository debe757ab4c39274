/**
 * Makes a value fit into one part of a URL: `a/b` becomes `a%2Fb`.
 */
export type Id = string | number;

export const encode = (part: Id): string => encodeURIComponent(part);

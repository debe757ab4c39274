const klipyDomain: string = import.meta.env.VITE_KLIPY_DOMAIN || 'klipy.com';
const tenorDomain: string = import.meta.env.VITE_TENOR_DOMAIN || 'media.tenor.com';

const hostOf = (domain: string) => domain.replace(/\./g, String.raw`\.`);

const klipyGif = String.raw`https:\/\/(?:static\d*\.)?${hostOf(klipyDomain)}\/[^\s<?#]*\.gif(?:\?[^\s<]*)?`;
const tenorGif = String.raw`https:\/\/(?:[\w-]+\.)*${hostOf(tenorDomain)}\/[^\s<?#]*\.gif(?:\?[^\s<]*)?`;

/** Matches a text that is only the address of a Klipy GIF. All new GIFs come from Klipy. */
export const KLIPY_GIF_PATTERN = new RegExp(`^${klipyGif}$`, 'i');

export const GIF_PATTERN = new RegExp(`(?:${klipyGif}|${tenorGif})(?=$|[\\s<])`, 'i');

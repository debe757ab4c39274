import type { Conf } from '../../foundation/config/Conf';
import { isPayload, type Payload } from '../../server/chatAdapters/valueRules';

/** Public URL of the GIF service, for companies that have not configured their own. */
const DEFAULT_GIF_BASE_URL: string = import.meta.env.VITE_GIF_BASE_URL || 'https://api.klipy.com/api/v1';
/** Size of the GIF that is sent. The list shows smaller ones. */
export const GIF_QUALITY = 'md';
export const GIF_PREVIEW_QUALITY = 'sm';
const PER_PAGE = 9;

type GifConfig = Conf['KlipyConfig'];

export interface GifSettings {
  locale?: string;
  quality: string;
  previewQuality: string;
  contentFilter?: string;
}

export interface Gif {
  id: string;
  title: string;
  imageUrl: string;
  previewUrl: string;
  width: number;
  height: number;
}

export interface GifPage {
  gifs: Gif[];
  page: number;
  hasPrev: boolean;
  hasNext: boolean;
}

export const isGifServiceEnabled = (config: GifConfig): config is NonNullable<GifConfig> & { api_key: string } =>
  Boolean(config && config.enabled !== false && config.api_key);

export function buildGifServiceUrl(baseUrl: string | null | undefined, path: string, query: object = {}): string {
  const address = new URL(path, `${(baseUrl || DEFAULT_GIF_BASE_URL).replace(/\/+$/, '')}/`);
  for (const [name, value] of Object.entries(query)) if (value) address.searchParams.set(name, String(value));
  return address.href;
}

const pathOf = (key: string, kind: string) => `${encodeURIComponent(key)}/gifs/${kind}`;

/**
 * Returns a GIF's file in one size. GIF is preferred to WebP, because every chat client can show it. Null when there is
 * no such file.
 */
function pickGifFile(files: unknown, size: string): Payload | null {
  const variant = isPayload(files) ? files[size] : null;
  const found = isPayload(variant) ? (variant.gif ?? variant.webp) : null;
  return isPayload(found) && found.url ? found : null;
}

function toGif(item: unknown, { quality, previewQuality }: GifSettings): Gif[] {
  if (!isPayload(item) || (item.type && item.type !== 'gif')) return [];
  const image = pickGifFile(item.file, quality) ?? pickGifFile(item.file, GIF_QUALITY);
  const preview = pickGifFile(item.file, previewQuality) ?? pickGifFile(item.file, GIF_PREVIEW_QUALITY) ?? image;
  if (!image || !preview) return [];
  return [
    {
      id: String(item.slug || item.id || ''),
      title: String(item.title || 'GIF'),
      imageUrl: String(image.url),
      previewUrl: String(preview.url),
      width: Number(image.width) || 0,
      height: Number(image.height) || 0,
    },
  ];
}

/** Returns one page of search results. Without a search term, these are popular GIFs. */
export async function fetchGifs(
  term: string,
  page: number,
  settings: GifSettings,
  config: GifConfig,
): Promise<GifPage> {
  if (!isGifServiceEnabled(config)) return { gifs: [], page, hasPrev: false, hasNext: false };
  const query = {
    format_filter: 'gif',
    locale: settings.locale,
    content_filter: settings.contentFilter,
    page,
    per_page: PER_PAGE,
    q: term,
  };
  const path = pathOf(config.api_key, term ? 'search' : 'trending');
  const response = await fetch(buildGifServiceUrl(config.base_url, path, query));
  if (!response.ok) throw new Error(`Klipy API request failed (${response.status} ${response.statusText})`);
  const body: unknown = await response.json();
  if (!isPayload(body) || body.result === false) throw new Error('Klipy API request failed (result: false)');
  const data = isPayload(body.data) ? body.data : {};
  const shown = Number(data.current_page) || page;
  const items: unknown[] = Array.isArray(data.data) ? data.data : [];
  return {
    gifs: items.flatMap((item) => toGif(item, settings)),
    page: shown,
    hasPrev: shown > 1,
    hasNext: Boolean(data.has_next),
  };
}

/** Reports to the GIF service which GIF the user has chosen for a search. */
export async function shareGif(id: string, term: string, config: GifConfig): Promise<void> {
  if (!isGifServiceEnabled(config) || !id) return;
  const path = pathOf(config.api_key, `share/${encodeURIComponent(id)}`);
  const response = await fetch(buildGifServiceUrl(config.base_url, path), {
    method: 'POST',
    headers: { 'Content-Type': 'application/json' },
    body: JSON.stringify({ q: term }),
  });
  if (!response.ok) throw new Error(`Klipy share request failed (${response.status} ${response.statusText})`);
}

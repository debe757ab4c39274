/*
 * Answers list, search, share and picture requests from a fixed catalogue that crosses each look
 * with each motion when the module loads. Lists carry only titles and addresses; a picture is
 * drawn when it is first requested and then kept in memory. The slug connects the two steps, as it
 * is both in the address and in the lookup.
 */
import { z } from 'zod';
import { pageNumber, pageOf, perPage, text } from '../http/fields';
import { Reply } from '../http/Reply';
import { refuse } from '../http/refuse';
import { openRoute } from '../http/route';
import { drawMotion, type Motion, motions } from '../images/drawMotion';

/** Clients only show GIFs from certain hosts, such as this one. `npm start` redirects it to the mock server. */
const IMAGE_HOST = 'https://static.klipy.com';

/**
 * The keys are used in the payload, in the picture addresses and as route paths, so a new size
 * gets its own route. Both sizes have the ratio 4:3.
 */
const sizes = { md: { width: 320, height: 240 }, sm: { width: 132, height: 99 } };
type Size = keyof typeof sizes;

const looks: [name: string, colors: [string, string]][] = [
  ['Sunny', ['#fff3cd', '#e8590c']],
  ['Midnight', ['#1b2440', '#7cc4ff']],
  ['Fresh', ['#e3f9ec', '#0b8f55']],
  ['Rosy', ['#ffe3ec', '#d6336c']],
];

/**
 * The words that a search can find. The Record type makes the compiler demand an entry for every
 * motion.
 */
const words: Record<Motion, string> = {
  heart: 'heart love thanks thank you',
  star: 'star great well done congratulations',
  ball: 'ball party fun friday',
  waves: 'waves hello hi bye',
  sun: 'sun good morning weekend',
  smile: 'smile happy haha yes',
  confetti: 'confetti party celebrate birthday congratulations',
};

/**
 * Sunny with heart gives the slug 'sunny-heart' and the words 'sunny heart love thanks thank you'.
 * Lower case matters, because searches are lowered before they are compared. All motions of one
 * look come before the next look.
 */
const gifs = looks.flatMap(([look, colors]) =>
  motions.map((motion) => ({
    slug: `${look}-${motion}`.toLowerCase(),
    title: `${look} ${motion}`,
    words: `${look} ${words[motion]}`.toLowerCase(),
    motion,
    colors,
  })),
);

/**
 * The id is the index that map passes in, so it counts from 0 on each page; the slug is what
 * identifies a picture.
 */
const payload = ({ slug, title }: (typeof gifs)[number], id: number) => ({
  id,
  slug,
  title,
  type: 'gif',
  file: Object.fromEntries(
    Object.entries(sizes).map(([size, sides]) => [
      size,
      { gif: { url: `${IMAGE_HOST}/${size}/${slug}.gif`, ...sides } },
    ]),
  ),
});

/**
 * The strict objects built from this refuse unlisted fields, so fields that the handlers don't
 * read are named as well.
 */
const rules = {
  format_filter: text,
  locale: text.optional(),
  content_filter: text.optional(),
  page: pageNumber,
  per_page: perPage(9),
};

function listResponse(found: typeof gifs, page: number, perPageCount: number) {
  const { items, hasMore } = pageOf(found, page, perPageCount);
  return { result: true, data: { current_page: page, has_next: hasMore, data: items.map(payload) } };
}

/**
 * Keyed by size and slug, so it can't grow beyond one entry per catalogue picture and size.
 */
const drawn = new Map<string, Buffer>();

/** Simulates the GIF service with generated images. */
export const gifService = [
  openRoute('GET /api/v1/:key/gifs/trending', { query: z.strictObject(rules) }, ({ query }) =>
    listResponse(gifs, query.page, query.per_page),
  ),

  openRoute('GET /api/v1/:key/gifs/search', { query: z.strictObject({ ...rules, q: text }) }, ({ query }) => {
    // The whole query must occur as one piece: 'thank' finds the hearts, but 'love star' finds
    // nothing.
    const wanted = query.q.toLowerCase().trim();
    return listResponse(
      gifs.filter((gif) => gif.words.includes(wanted)),
      query.page,
      query.per_page,
    );
  }),

  openRoute('POST /api/v1/:key/gifs/share/:gif', { body: z.strictObject({ q: text }) }, () => ({ result: true })),

  ...(Object.keys(sizes) as Size[]).map((size) =>
    openRoute(`GET /${size}/:file`, {}, ({ params }) => {
      const gif = gifs.find(({ slug }) => `${slug}.gif` === params.file);
      // Names outside the catalogue stop here, before anything is drawn or kept.
      if (!gif) return refuse(404, 'not_found', 'There is no such picture.');
      const key = `${size}/${gif.slug}`;
      const { width, height } = sizes[size];
      const bytes = drawn.get(key) ?? drawMotion(gif.motion, width, height, gif.colors);
      drawn.set(key, bytes);
      return new Reply(200, bytes, { 'content-type': 'image/gif', 'cache-control': 'max-age=86400' });
    }),
  ),
];

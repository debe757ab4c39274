/*
 * Builds a list of demo chat rooms as plain data, with messages that carry code, pictures,
 * replies, a poll, approval cards and right-to-left text. The constants are evaluated once on
 * import, from top to bottom: the colours and the code sample first, then two conversations, then
 * the exported rooms that contain them. People appear as short keys such as `priya`, and times as
 * ages such as `26h` instead of dates. Every list of messages runs from the oldest to the newest,
 * so a new message belongs where its age fits.
 */
import type { MessageSeed, RoomSeed } from '../CompanySeed';

/**
 * Three colours from light to dark. The tuple type is needed: without it TypeScript would infer
 * `string[]`, which `image` doesn't accept because the length is unknown. The pictures `summit`,
 * `camp-1`, `hike-2` and `hike-4` all hold this same array, so a change made in place through one
 * of them would show in all four.
 */
const sky: [string, string, string] = ['#7ba7d9', '#7c6ba8', '#1f3b4d'];
/**
 * Used for `cover-a`, `camp-2`, `hike-3` and `hike-6`. Each of them stands next to pictures with
 * another palette, which keeps neighbours in one message distinguishable.
 */
const dawn: [string, string, string] = ['#f0a07a', '#b5654a', '#3a2530'];
/**
 * Used for `cover-b`, `camp-3`, `hike-1` and `hike-5`. Like the other palettes it must stay above
 * `photos`: a `const` can't be read before its own line has run, so the import would end with a
 * ReferenceError.
 */
const lake: [string, string, string] = ['#a7c9c2', '#4f8a83', '#183a40'];
/**
 * Describes a picture by a name and three colours, so no image data has to be kept beside the
 * seeds. For example, `image('summit', sky)` gives the name `summit.png` and the array `sky`
 * itself, not a copy. The extension is added here, so callers pass the bare name; `cover-a.png`
 * would become `cover-a.png.png`. Names aren't checked for duplicates, but the twelve used below
 * are all different.
 */
const image = (name: string, colors: [string, string, string]) => ({ name: `${name}.png`, colors });

/**
 * Markdown with a fenced `ts` block, sent as the text of one message; nothing in it runs. The
 * inner backticks are escaped because they would end this string, and the placeholder around
 * `order.id` because it would be evaluated on import, where no `order` exists. Every space and
 * line break counts as message text, so the lines must not be indented to match the code around
 * them. Noah's answer in `engineering` quotes the comment about the fifteen minutes, so both have
 * to change together.
 */
const code = `\`\`\`ts
async function reserve(order: Order, stock: Stock): Promise<Reservation> {
  const missing = order.lines.filter((line) => stock.available(line.article) < line.count);
  if (missing.length > 0) {
    throw new OutOfStockError(missing.map((line) => line.article));
  }
  // A reservation that nobody confirms within fifteen minutes returns its goods by itself, see the nightly job.
  const reservation = await stock.hold(order.lines, { minutes: 15, reason: \`order \${order.id}\` });
  await publish('stock.reserved', { order: order.id, until: reservation.until, lines: order.lines.length });
  return reservation;
}

for (const order of waiting) {
  try {
    await reserve(order, stock);
  } catch (error) {
    if (!(error instanceof OutOfStockError)) throw error;
    await askCustomer(order, error.articles);
  }
}
\`\`\``;

/**
 * Fractional ages place messages close together: `26h` and `25.98h` are 0.02 hours apart, or 72
 * seconds, so the code directly follows its introduction. Replies have ages of their own and can
 * be younger than later messages of the room: the thread under the message from 25 hours ago goes
 * on until 4 hours ago. `recording: 1` depends on the order of the list of recordings. The link in
 * the text has a query string that `preview.url` lacks, so the two can't be compared as equal
 * strings. Everybody who writes or reacts here is also a member of the room.
 */
const engineering: MessageSeed[] = [
  { from: 'priya', ago: '26h', text: 'The new reservation code, for a second pair of eyes:' },
  { from: 'priya', ago: '25.98h', text: code, saved: true, reactions: { '👀': ['noah', 'robin'] } },
  {
    from: 'noah',
    ago: '25h',
    text: 'Looks good. Two things:\n\n- `hold` may fail as well, then `publish` must not run\n- the loop goes on one order at a time; is that *on purpose*?\n\n> A reservation that nobody confirms within fifteen minutes returns its goods by itself\n\nLove that part.',
    replies: [
      { from: 'priya', ago: '24.9h', text: 'Good catch with `hold`. **Fixed.**' },
      { from: 'robin', ago: '24.5h', text: 'Can we show the fifteen minutes to customers as well?' },
      { from: 'ethanbrooks', ago: '6h', text: 'A countdown beside the basket? I could build that by Friday.' },
      { from: 'noah', ago: '4h', text: '@robin what should it say when the time is up?' },
    ],
  },
  {
    from: 'priya',
    ago: '24h',
    text: 'On purpose, **two orders must not race for the last tent**. Numbers from last night:\n\n| orders | seconds | failed |\n| ---: | ---: | ---: |\n| 100 | 2.1 | 0 |\n| 1,000 | 19.8 | 0 |\n| 10,000 | 204 | 3 |',
  },
  { from: 'priya', ago: '21h', text: 'How it all works, in half a minute.', recording: 1 },
  {
    from: 'rohanmehta',
    ago: '5h',
    text: 'The status page explains it well: https://status.acme.example/incidents/reservations-2026-03-14?from=overview&detail=every-single-step',
    preview: {
      url: 'https://status.acme.example/incidents/reservations-2026-03-14',
      title: 'Reservations were slow for 40 minutes',
      description: 'What happened, what we did, and why it will not happen again.',
      site: 'Acme status',
    },
  },
  {
    from: 'ethanbrooks',
    ago: '3h',
    text: 'Deploying at 16:00, call +49 30 1234567 if anything looks odd.',
    remindIn: '2h',
  },
];

/**
 * The messages carry one, two, three, six and finally no pictures, so that a layout can be seen
 * with different numbers of them. An empty `text` appears only together with files; a message with
 * neither would have nothing to show. The last message consists of emoji alone. In `hike-1` to
 * `hike-6` no palette follows itself, which makes the order of the pictures visible. Whoever sends
 * or reacts here is also listed in the members of `mountain-photos`, so a new name has to be added
 * there too.
 */
const photos: MessageSeed[] = [
  { from: 'chloe', ago: '3d', text: '', files: [image('summit', sky)] },
  {
    from: 'chloe',
    ago: '2.9d',
    text: 'Two for the catalogue cover',
    files: [image('cover-a', dawn), image('cover-b', lake)],
    reactions: { '❤️': ['robin', 'amara', 'lena', 'priya', 'noah'], '🔥': ['karim'], '😮': ['yuki', 'max'] },
  },
  {
    from: 'zofianowak',
    ago: '2d',
    text: '',
    saved: true,
    files: [image('camp-1', sky), image('camp-2', dawn), image('camp-3', lake)],
  },
  {
    from: 'robin',
    ago: '1d',
    text: 'From our weekend up there ⛺️',
    files: [
      image('hike-1', lake),
      image('hike-2', sky),
      image('hike-3', dawn),
      image('hike-4', sky),
      image('hike-5', lake),
      image('hike-6', dawn),
    ],
    reactions: { '😍': ['chloe', 'lena'] },
  },
  { from: 'chloe', ago: '20h', text: '😍🏔️' },
];

/** Rooms that together contain most kinds of messages. */
export const showcaseRooms: RoomSeed[] = [
  {
    kind: 'channel',
    name: 'engineering',
    topic: 'Shop, stock and everything that hums in the basement',
    look: { emoji: '⚙️', color: 'blue' },
    members: ['priya', 'robin', 'noah', 'rohanmehta', 'ethanbrooks', 'hugomoreau'],
    unread: 1,
    messages: engineering,
  },
  {
    kind: 'channel',
    name: 'mountain-photos',
    topic: 'No selfies. Well, a few.',
    look: { emoji: '📷', color: 'teal' },
    members: ['chloe', 'robin', 'lena', 'amara', 'zofianowak', 'karim', 'yuki', 'max', 'priya', 'noah'],
    messages: photos,
  },
  {
    kind: 'channel',
    name: 'office-life',
    topic: 'Lunch, keys, lost umbrellas',
    draft: 'I found a blue umbrella next to the printer, does anybody',
    look: { emoji: '🥪', color: 'orange' },
    members: 'everybody',
    unread: 4,
    messages: [
      {
        from: 'gracethornton',
        ago: '2d',
        text: 'Grace Thornton added Emre Demir',
        system: { kind: 'member_added', params: {} },
      },
      {
        from: 'emredemir',
        ago: '1.9d',
        text: 'Hello everybody! First day, where is the coffee?',
        reactions: { '👋': ['robin', 'lena', 'noah', 'amara', 'ivan', 'tomas'] },
      },
      {
        from: 'lena',
        ago: '22h',
        text: 'Where do we go for the summer party?',
        remindIn: '3d',
        replies: [
          { from: 'robin', ago: '21h', text: 'The boat! Unless it rains.' },
          { from: 'gracethornton', ago: '20h', text: 'It always rains. I bring umbrellas.' },
        ],
        poll: {
          options: ['Boat on the lake', 'Beer garden', 'Climbing forest, with dinner afterwards at the old mill'],
          votes: [['robin', 'amara', 'noah', 'priya'], ['max'], ['lena', 'ivan', 'chloe']],
        },
      },
      {
        from: 'karim',
        ago: '5h',
        text: '',
        files: [{ name: 'Voice note.wav', seconds: 14 }],
        transcript:
          'Hi all, I am at the airport and my flight is late. Please start without me, I will join from the train.',
      },
      { from: 'martakowalska', ago: '4h', text: 'Is there any cake left?' },
      { from: 'hannahberger', ago: '3.5h', text: 'The fire drill is today at 15:00. @channel please take the stairs.' },
      { from: 'jonasweiss', ago: '2h', text: 'My umbrella says thank you to whoever found it.' },
    ],
  },
  {
    kind: 'channel',
    name: 'عروض-الخليج',
    topic: 'المبيعات والمعارض في منطقة الخليج',
    look: { emoji: '🌙', color: 'purple' },
    members: ['karim', 'robin', 'omarhaddad', 'fatimazahrabenali', 'leilarahimi'],
    unread: 2,
    messages: [
      {
        from: 'karim',
        ago: '8h',
        text: 'صباح الخير جميعاً! وصلت العينات إلى دبي، وسنبدأ العرض يوم الأحد في الساعة 10:30.',
      },
      { from: 'omarhaddad', ago: '7h', saved: true, text: 'ممتاز. هل يمكن إضافة خيمة Ridgeline 2P إلى القائمة؟' },
      {
        from: 'leilarahimi',
        ago: '6h',
        text: 'بله، حتماً. @robin could you send us the price list in English as well?',
      },
      { from: 'fatimazahrabenali', ago: '5.5h', text: '- السعر: 349\n- التسليم: خلال أسبوعين\n- الكمية: 120' },
    ],
  },
  {
    kind: 'channel',
    name: 'international-partnerships-and-licensing-weekly-coordination-north-america',
    private: true,
    look: { emoji: '🌎', color: 'green' },
    members: ['max', 'robin', 'eleni', 'oliviacarter'],
    draft:
      'Annex A is fine for us, but the prices should hold for three years rather than two, because the stores plan their shelves a season ahead',
    messages: [
      {
        from: 'max',
        ago: '2d',
        text: 'The contract, for everybody who likes to read before going to sleep.',
        files: [
          {
            name: 'Framework agreement on the licensing of outdoor equipment, final version 12 (signed).pdf',
            pages: [
              'Framework agreement\n\nbetween Acme Outdoor and the Alpine clubs of four countries.\n\n1. Both sides want people to be outside more often.\n2. Tents, stoves and head lamps are covered by annex A.',
              'Annex A\n\nRidgeline 2P, Ridgeline 4P, Ember stove, Glow head lamp.\n\nAll prices are in euro and hold for two years.',
              'Signatures\n\nMaximilian von Hohenberg-Langenfeld\nOlivia Carter',
            ],
          },
        ],
      },
      { from: 'eleni', ago: '1d', ask: 'important', text: 'Please confirm that you have read annex A before Friday.' },
      {
        from: 'oliviacarter',
        ago: '20h',
        ask: 'read_receipt',
        text: 'The meeting in Denver moves to the 14th, and the budget with it.',
      },
    ],
  },
  {
    kind: 'channel',
    name: 'winter-campaign-2025',
    topic: 'Over and done',
    look: { emoji: '❄️', color: 'cyan' },
    members: ['robin', 'lena', 'chloe', 'amara'],
    deleted: '3d',
    messages: [{ from: 'lena', ago: '60d', text: 'Thank you all, this was our best winter so far.' }],
  },
  {
    kind: 'direct',
    members: ['robin', 'approvals'],
    messages: [
      {
        from: 'approvals',
        ago: '26h',
        text: 'Lena asks for time off.',
        card: {
          kind: 'approval',
          askedBy: 'lena',
          row: {
            kind_label: 'Time off',
            subject: 'Lena asks for time off',
            details: [
              { label: 'Days', value: '5 to 9 April' },
              { label: 'Days left after', from: '14', to: '9' },
            ],
            deep_link: '/time_off/31',
          },
        },
      },
      {
        from: 'approvals',
        ago: '5h',
        text: 'Tents for the Denver store.',
        card: {
          kind: 'approval',
          askedBy: 'oliviacarter',
          declineNeedsReason: true,
          row: {
            kind_label: 'Purchase order',
            subject: 'Tents for the Denver store',
            subject_secondary: 'Olivia Carter, store operations',
            amount: '12,480.00 EUR',
            urgency_label: 'Due today',
            deep_link: '/purchases/88',
          },
        },
      },
      {
        from: 'approvals',
        ago: '3h',
        text: 'Access to the sales figures for Emre.',
        card: {
          kind: 'approval',
          askedBy: 'emredemir',
          row: {
            kind_label: 'Access',
            subject: 'Emre Demir would like to see the sales figures',
            details: [{ label: 'For how long', value: '3 months' }],
            approve_label: 'Give access',
            approve_question: 'Emre will see the figures of all stores. Give access?',
            deep_link: '/access/12',
          },
        },
      },
      {
        from: 'approvals',
        ago: '2h',
        text: 'The fire drill is at 15:00.',
        card: {
          kind: 'notice',
          row: { kind_label: 'Notice', subject: 'Fire drill', details: [{ label: 'Meet at', value: 'Car park B' }] },
        },
      },
    ],
  },
  {
    kind: 'group',
    name: 'Surprise for Max',
    members: ['robin', 'lena', 'noah'],
    deleted: '29d 8h',
    messages: [{ from: 'noah', ago: '40d', text: 'He had no idea!' }],
  },
  {
    kind: 'direct',
    members: ['max', 'robin'],
    messages: [
      { from: 'max', ago: '1d 4.9h', text: 'It will be a cold winter, and the stores are not ready.' },
      { from: 'max', ago: '1d 4.8h', text: 'Task: Order forty heaters', task: 'Order forty heaters for the stores' },
    ],
  },
];

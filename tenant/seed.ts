/*
 * Describes two fictional companies as plain data, from which the server can build its people,
 * rooms and messages. Rooms, messages and reactions name people by the short keys of the `people`
 * object in the same company, so renaming a key means changing each of these places. Times are
 * written as ages such as "3d 5h", which keeps the data looking recent at whatever time the server
 * starts. Long history isn't written out but generated by `standup`. Neither company lists any
 * recordings, so `seedRecordings` adds none for them and only moves the id counter ahead.
 */
import type { CompanySeed, MessageSeed } from './CompanySeed';
import { smallDrives } from './drive/smallDrives';

/**
 * Sample data for the mock server. `npm start` prints Robin's sign-in details. Sam has an account in both companies,
 * Grace's account is locked, and Oliver's account is deactivated.
 */
const acme: CompanySeed = {
  id: 7,
  name: 'Acme Outdoor',
  subdomain: 'acme',
  formerSubdomains: ['acme-camping'],
  industry: 'Sports and outdoor',
  timeZone: 'Europe/Berlin',
  theme: { brand_primary: '#2f6f5e', brand_success: '#2e8b57', brand_danger: '#c2413b' },
  apps: {
    chat: true,
    ask_ai: false,
    ai_notepad: false,
    recorder: true,
    drive: false,
    people: true,
    home: false,
    calendar: false,
  },
  signOnProviders: [
    { id: 31, type: 'saml', name: 'Acme Directory' },
    { id: 32, type: 'entra_id', name: 'Work account', loopback: false },
    { id: 33, type: 'google_oauth2', name: 'Partner account', enabled: false },
    { id: 34, type: 'ldap', name: 'Warehouse terminals', mobileSupported: false },
  ],

  groups: [
    { id: 61, name: 'Design team', hint: 'Lena and 3 others' },
    { id: 62, name: 'Store managers', hint: '34 people' },
  ],

  // The drives are handed over by a function, so reading the seed alone doesn't evaluate
  // `smallDrives` here. The function returns the same value at each call and makes no copy, which
  // matters to code that changes what it receives. The drive app is off for this company in `apps`
  // above, yet the data is still supplied.
  drives: () => smallDrives,

  people: {
    robin: {
      name: 'Robin Hale',
      email: 'robin@acme.example',
      title: 'Product lead',
      password: 'summit-trail-42',
      admin: true,
      portrait: { background: '#f2b872', skin: '#e8b99a', hair: '#4a2f22', clothes: '#2f6f5e' },
    },
    lena: {
      name: 'Lena Fischer',
      email: 'lena@acme.example',
      title: 'Industrial designer',
      password: 'quiet-forest-17',
      presence: 'online',
      status: { emoji: '🎧', text: 'Deep work until noon' },
      portrait: { background: '#a9c7e8', skin: '#f0c8ad', hair: '#b5793d', clothes: '#7a4b8c', longHair: true },
    },
    amara: {
      name: 'Amara Okafor',
      email: 'amara@acme.example',
      title: 'Head of marketing',
      presence: 'online',
      portrait: { background: '#8fb7a0', skin: '#8d5b3c', hair: '#1d1714', clothes: '#d8563f', longHair: true },
    },
    tomas: {
      name: 'Tomás Oliveira',
      email: 'tomas@acme.example',
      title: 'Supply chain',
      presence: 'idle',
      timeZone: 'Europe/Lisbon',
      portrait: { background: '#e6d3a3', skin: '#c98f68', hair: '#2b1d15', clothes: '#39577a' },
    },
    yuki: {
      name: '田中 由紀',
      email: 'yuki@acme.example',
      title: 'Store manager, Osaka',
      timeZone: 'Asia/Tokyo',
      portrait: { background: '#f3c6cc', skin: '#f1cdb0', hair: '#171515', clothes: '#33475b', longHair: true },
    },
    karim: {
      name: 'كريم منصور',
      email: 'karim@acme.example',
      title: 'Regional sales',
      presence: 'online',
      status: { emoji: '🚌', text: 'Commuting' },
      timeZone: 'Asia/Dubai',
    },
    eleni: {
      name: 'Ελένη Παπαδοπούλου',
      email: 'eleni@acme.example',
      title: 'Legal counsel',
      timeZone: 'Europe/Athens',
    },
    priya: {
      name: 'Priya Raghunathan',
      email: 'priya@acme.example',
      title: 'Web developer',
      presence: 'online',
      timeZone: 'Asia/Kolkata',
      portrait: { background: '#c9b3e0', skin: '#b57a52', hair: '#14100e', clothes: '#c78a1f', longHair: true },
    },
    noah: {
      name: 'Noah Lindqvist',
      email: 'noah@acme.example',
      title: 'Data analyst',
      secondStep: true,
      presence: 'online',
    },
    chloe: {
      name: 'Chloé Dubois',
      email: 'chloe@acme.example',
      title: 'Photographer',
      status: { emoji: '🌴', text: 'On leave, back on Monday' },
      portrait: { background: '#f7dd9b', skin: '#f3cfb5', hair: '#8c3b22', clothes: '#3d7d8a', longHair: true },
    },
    max: {
      name: 'Maximilian Alexander von Hohenberg-Langenfeld',
      email: 'max@acme.example',
      title: 'Senior Vice President of International Partnerships and Licensing',
    },
    ivan: {
      name: 'Іван Шевченко',
      email: 'ivan@acme.example',
      title: 'Warehouse lead',
      presence: 'idle',
      shift: { location: 'Hamburg warehouse', role: 'Warehouse lead' },
    },
    sam: {
      name: 'Sam Whitlock',
      email: 'sam@shared.example',
      title: 'Consultant',
      password: 'two-hats-are-fine',
      portrait: { background: '#b9cdbb', skin: '#e2ad88', hair: '#5b5b5b', clothes: '#20303a' },
    },
    grace: {
      name: 'Grace Kim',
      email: 'grace@acme.example',
      title: 'Finance',
      password: 'counting-clouds-8',
      refusal: 'locked',
    },
    oliver: {
      name: 'Oliver Penn',
      email: 'oliver@acme.example',
      title: 'Former intern',
      password: 'gone-hiking-3',
      refusal: 'deactivated',
    },
  },

  rooms: [
    {
      kind: 'channel',
      name: 'product-launch',
      topic: 'Ridgeline tent: out on the first of next month',
      look: { emoji: '🚀', color: 'teal' },
      members: ['robin', 'lena', 'amara', 'tomas', 'priya', 'noah', 'chloe', 'karim', 'yuki'],
      unread: 3,
      pinned: true,
      messages: [
        {
          from: 'robin',
          ago: '3d 5h',
          pinned: true,
          text: 'Welcome to the launch channel! The plan in three steps:\n\n1. **Photos** by Wednesday\n2. Shop page by Friday\n3. Stores get their samples on Monday\n\nEverything else lives in #design-reviews.',
          reactions: { '🎉': ['lena', 'amara', 'priya'], '👍': ['noah'] },
        },
        {
          from: 'chloe',
          ago: '2d 4h',
          text: 'First picks from the mountain shoot. The light was unreal.',
          files: [{ name: 'ridgeline-evening.png', colors: ['#7ba7d9', '#7c6ba8', '#1f3b4d'] }],
          reactions: { '😮': ['robin', 'lena'], '❤️': ['amara', 'yuki', 'tomas'] },
        },
        {
          from: 'amara',
          ago: '2d 3h',
          text: 'Beautiful. Which one goes on the shop page?',
          replies: [
            { from: 'chloe', ago: '2d 2h', text: 'The second one crops better on phones.' },
            { from: 'robin', ago: '2d 1h', text: 'Second one it is.' },
            { from: 'amara', ago: '1h', text: 'It is live on the preview page now. @robin can you have a last look?' },
          ],
        },
        {
          from: 'tomas',
          ago: '1d 6h',
          text: 'Os primeiros 400 tents left Porto this morning, customs papers are attached.',
          files: [{ name: 'customs-declaration.txt', text: 'Consignment 4711\n400 x Ridgeline 2P\nPorto - Hamburg\n' }],
        },
        { from: 'yuki', ago: '22h', text: '大阪店の準備は順調です。サンプルが届き次第、展示を始めます。' },
        {
          from: 'priya',
          ago: '19h',
          text: 'The page loads in 0.8 s on a slow phone now. Before:\n\n```\nLCP 3.1 s\nCLS 0.21\n```',
          edited: true,
          reactions: { '🙏': ['robin'] },
        },
        { from: 'robin', ago: '18h', text: 'Great work, @priya. @tomas when do they reach Hamburg?' },
        { from: 'tomas', ago: '45m', text: 'Thursday at noon, if the weather in the Bay of Biscay stays friendly.' },
        { from: 'noah', ago: '20m', text: 'Pre-orders passed 1,000 last night 🎉' },
        { from: 'amara', ago: '12m', text: '@robin are we ready to tell the press, or do we wait for Thursday?' },
      ],
    },
    {
      kind: 'direct',
      members: ['lena', 'robin'],
      unread: 2,
      messages: [
        { from: 'lena', ago: '1d 3h', text: 'Guten Morgen! Hast du kurz Zeit für die neuen Reißverschlüsse?' },
        { from: 'robin', ago: '1d 2h', text: 'Klar, um elf?' },
        { from: 'lena', ago: '1d 2h', text: 'Perfekt 👍' },
        { from: 'robin', ago: '5h', text: 'I liked the orange pulls best. You find them in the dark.' },
        { from: 'lena', ago: '9m', text: 'Me too. I sent the drawings to Porto.' },
        { from: 'lena', ago: '8m', text: 'They can change the next batch, not the first one. OK for you?' },
      ],
    },
    {
      kind: 'group',
      name: 'Trade fair Munich',
      members: ['amara', 'robin', 'max', 'karim'],
      unread: 1,
      messages: [
        { from: 'max', ago: '2d', text: 'The organisers confirmed hall B4, next to the climbing wall.' },
        { from: 'karim', ago: '1d 22h', text: 'ممتاز! سأصل يوم الثلاثاء صباحاً مع العينات.' },
        { from: 'robin', ago: '1d 20h', text: 'Then we build the stand on Tuesday afternoon.' },
        {
          from: 'amara',
          ago: '2h',
          ask: 'important',
          text: 'Please send me your arrival times by tonight, the hotel needs them.',
        },
      ],
    },
    {
      kind: 'direct',
      members: ['robin', 'priya'],
      messages: [
        { from: 'priya', ago: '6h', text: 'Do you want the size guide above or below the reviews?' },
        { from: 'robin', ago: '5h', text: 'Above, people ask for it all the time.' },
        {
          from: 'priya',
          ago: '5h',
          text: 'Done: https://acme.example/ridgeline#sizes',
          reactions: { '👍': ['robin'] },
        },
      ],
    },
    {
      kind: 'channel',
      name: 'design-reviews',
      topic: 'Drawings, samples and strong opinions',
      look: { emoji: '🎨', color: 'purple' },
      members: ['lena', 'robin', 'chloe', 'priya', 'eleni'],
      messages: [
        {
          from: 'lena',
          ago: '4d',
          text: 'Three ideas for the winter bag. Be honest.',
          files: [
            { name: 'winter-bag-a.png', colors: ['#e8b58a', '#b5654a', '#3a2530'] },
            { name: 'winter-bag-b.png', colors: ['#a7c9c2', '#4f8a83', '#183a40'] },
          ],
        },
        {
          from: 'eleni',
          ago: '3d 22h',
          text: 'Το δεύτερο μου αρέσει περισσότερο. The name is free to use, I checked.',
        },
        { from: 'robin', ago: '3d 20h', text: 'B, without a doubt.' },
      ],
    },
    {
      kind: 'channel',
      name: 'standup',
      topic: 'What did you do, what comes next',
      look: { emoji: '☕', color: 'amber' },
      members: ['robin', 'priya', 'noah', 'ivan', 'tomas'],
      muted: true,
      messages: standup(50),
    },
    {
      kind: 'channel',
      name: 'everybody',
      topic: 'News for the whole company',
      look: { emoji: '📣', color: 'blue' },
      members: 'everybody',
      messages: [
        { from: 'robin', ago: '9d', text: 'The canteen has new opening hours: 11:30 to 14:00.' },
        {
          from: 'max',
          ago: '6d',
          text: 'We signed the partnership with the Alpine clubs of four countries. Thank you all for two years of patience!',
          reactions: { '🎉': ['robin', 'lena', 'amara', 'noah', 'ivan'], '👏': ['eleni'] },
        },
      ],
    },
    {
      kind: 'channel',
      name: 'salaries-2026',
      private: true,
      look: { emoji: '🔒', color: 'red' },
      members: ['robin', 'grace', 'eleni'],
      messages: [{ from: 'eleni', ago: '12d', text: 'The new contracts are with the works council.' }],
    },
    {
      kind: 'channel',
      name: 'spring-catalogue',
      archived: true,
      look: { emoji: '🌱', color: 'green' },
      members: ['amara', 'robin', 'chloe'],
      messages: [{ from: 'amara', ago: '120d', text: 'Printed and shipped. Closing this one, thanks everyone!' }],
    },
    {
      kind: 'channel',
      name: 'trail-running',
      topic: 'Thursdays at six, whatever the weather',
      look: { emoji: '👟', color: 'orange' },
      members: ['noah', 'lena', 'ivan', 'tomas'],
      messages: [{ from: 'noah', ago: '3d', text: 'Twelve kilometres around the lake this week. Bring a lamp.' }],
    },
    {
      kind: 'direct',
      members: ['ivan', 'robin'],
      messages: [
        { from: 'ivan', ago: '8d', text: 'Привіт! The forklift is repaired, we can unload on Thursday.' },
        { from: 'robin', ago: '8d', text: 'Дякую, Іване!' },
      ],
    },
    {
      kind: 'note',
      members: ['robin'],
      messages: [{ from: 'robin', ago: '2d', text: 'Ask Tomás about the spare poles.' }],
    },
  ],
};

/**
 * A second, much smaller company with its own id, subdomain and colours. Sam has the same email
 * here as in Acme but a separate entry with a different password, so the two accounts are
 * distinct. The key "sam" is valid only within its own company, and the rooms below can name only
 * "ingrid" and "sam". Several parts that Acme has are left out, such as former subdomains, groups
 * and drives, so code that reads a seed must cope without them. The list of sign-on providers is
 * present but empty.
 */
const borealis: CompanySeed = {
  id: 12,
  name: 'Borealis Cooperative',
  subdomain: 'borealis',
  industry: 'Energy',
  timeZone: 'Europe/Oslo',
  theme: { brand_primary: '#35508f', brand_success: '#2e8b57' },
  apps: { chat: true, people: true },
  signOnProviders: [],
  people: {
    sam: { name: 'Sam Whitlock', email: 'sam@shared.example', title: 'Consultant', password: 'northern-lights-5' },
    ingrid: { name: 'Ingrid Solberg', email: 'ingrid@borealis.example', title: 'Director', presence: 'online' },
  },
  rooms: [
    {
      kind: 'direct',
      members: ['ingrid', 'sam'],
      messages: [{ from: 'ingrid', ago: '1d', text: 'Velkommen! Good to have you here.' }],
    },
  ],
};

/** Creates so many messages that clients must load older ones page by page. */
function standup(days: number): MessageSeed[] {
  // These keys must exist among Acme's people, and the channel lists the same five as its members.
  // Their order sets the time of day: priya at index 0 writes at "5h", and robin at index 4 at
  // "1h". The hour is 5 minus the index, so five people use the hours 5 to 1. A sixth person would
  // get "0h" and a seventh a negative hour, so a longer list needs a different calculation.
  const people = ['priya', 'noah', 'ivan', 'tomas', 'robin'];
  // The index into this list is the day plus the person's position, wrapped at the list's length.
  // A person therefore moves on by one phrase a day and starts again after four days: priya has
  // the first phrase on day 0, the last on day 3 and the first again on day 4. Four phrases for
  // five people also mean that the first and the last person of a day report the same work.
  // Phrases can be added freely, because the wrap uses the current length.
  const done = [
    'fixed the checkout on tablets',
    'counted the winter stock',
    'answered the test reports',
    'met the carrier',
  ];
  // Here the day counts double, so a person moves on by two phrases a day. With five phrases that
  // still reaches all of them: priya gets the indexes 0, 2, 4, 1, 3 and then 0 again. An even
  // number of phrases would leave each person with only half of the list. On any one day the five
  // people have five different plans. Together with the cycle of four above, the same person
  // repeats a whole message only after 20 days.
  const next = [
    'the size guide',
    'shelf labels for hall 2',
    'the monthly figures',
    'a call with Porto',
    'pole samples',
  ];
  // The result runs from oldest to newest: with 50 days, the first message is from "50d 5h" ago
  // and the last from "1d 1h" ago. Each day gives an array of five messages, and `flat` joins
  // these into one list of 250. For day 1 and index 1, noah writes 49 days and 4 hours ago that he
  // answered the test reports (1 + 1 = 2) and plans a call with Porto (1 * 2 + 1 = 3). With 0 days
  // the list is empty.
  return Array.from({ length: days }, (_, day) =>
    people.map((from, index) => ({
      from,
      ago: `${days - day}d ${5 - index}h`,
      text: `Yesterday: ${done[(day + index) % done.length]}. Today: ${next[(day * 2 + index) % next.length]}.`,
    })),
  ).flat();
}

/**
 * The only export, so other modules reach both companies through this list. Acme is built when the
 * module loads and calls `standup` at that moment, above the place where it is declared. This
 * works because function declarations are hoisted and the phrase lists are inside the function. If
 * they were constants below `acme`, loading the module would fail.
 */
export const companies: CompanySeed[] = [acme, borealis];

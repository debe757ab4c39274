/*
 * Makes the notes of the sample company: hand-written ones first, then random ones up to the
 * wanted number. The random ones alternate between meetings, which have a `talk` of speaker and
 * sentence pairs, and written notes, which have `html`. Both fill one subject into sentence
 * patterns, so that a note stays on its topic. All draws come from the generator passed in, in a
 * fixed order for each note, so a new draw changes the notes that follow.
 */
import type { NoteSeed } from '../CompanySeed';
import type { Chance } from './chance';

/**
 * Notes refer to a notebook by its title. A renamed title has to be changed in `showcase` as well,
 * while the random notes read it from here. Because of `as const` the list is read-only, so a
 * caller that needs an ordinary array has to copy it.
 */
export const notebooks = [
  { title: 'Spring collection', members: { lena: 'editor', noah: 'viewer' } },
  { title: 'Stores', members: { max: 'editor' } },
  { title: 'Ideas' },
  { title: 'One on ones' },
] as const;

/** Notes that show every feature. */
const showcase: NoteSeed[] = [
  {
    title: 'Budget for the new office',
    ago: '5h',
    notebook: 'Stores',
    sound: true,
    members: { max: 'editor', lena: 'viewer' },
    html: '<p>Budget for the new office</p><p>Ask Max about the <strong>lease</strong> before Friday.</p>',
    talk: [
      ['robin', 'Good morning everybody. We have to decide about the budget for the new office.'],
      ['max', 'The lease is the largest part. I am worried that the rent will go up in spring.'],
      ['lena', 'We need desks for twelve people and a room for the samples.'],
      ['robin', 'We agreed to keep the old furniture. That saves a lot of money.'],
      ['max', 'I will call the landlord tomorrow and ask for a longer contract.'],
      ['lena', 'Please send me the plan of the rooms by Friday.'],
      ['robin', 'We decided to open the new office in April. Thank you all.'],
    ],
  },
  {
    title: 'Launch of the winter tent',
    ago: '1d 3h',
    notebook: 'Spring collection',
    members: { lena: 'editor', noah: 'editor', priya: 'viewer' },
    talk: [
      ['lena', 'The first two hundred tents are in the warehouse, the rest is delayed by a week.'],
      ['noah', 'The shop is ready. The problem is the price list, which still has the old currency.'],
      ['priya', 'I can fix the price list today. It has to be checked by somebody from accounting.'],
      ['robin', 'We will go with a quiet launch on Thursday and the newsletter on Monday.'],
      ['lena', 'Then I will write the newsletter, and Chloe draws the picture for it.'],
      ['noah', 'One risk is the load on the shop. Last time the basket was slow for an hour.'],
      ['priya', 'I will run the load test again on Wednesday and write down what I find.'],
      ['robin', 'Good. Noah must tell support what customers may ask about the poles.'],
      ['noah', 'The most common question is whether the poles fit the summer tent. They do.'],
      ['lena', 'We agreed that the summer tent stays in the shop until the last one is sold.'],
    ],
  },
  {
    title: 'How reservations work',
    ago: '3d',
    pages: [
      'How reservations work.\nA reservation holds the goods for fifteen minutes. Nobody has to confirm it.\nThe nightly job gives back what was never paid for.',
      'What can go wrong.\nA customer who pays late may lose the tent. Support has to offer another one.\nWe decided to show the remaining time in the basket.',
    ],
  },
  {
    title: 'Packing list for Trondheim',
    ago: '2h',
    pinned: true,
    html: '<p>Packing list for Trondheim</p><ul><li data-list="checked">Passport</li><li data-list="unchecked">Samples of the red jacket</li><li data-list="unchecked">Adapter, the <em>small</em> one</li></ul><p>Train leaves at <strong>7:14</strong>, platform 3.</p>',
  },
  {
    title: 'Questions for the fair in Munich',
    ago: '4d',
    notebook: 'Ideas',
    members: { chloe: 'editor' },
    html: '<p>Questions for the fair in Munich</p><h2>Suppliers</h2><ol><li>Who else sews the hoods?</li><li>Can the zips be had in recycled steel?</li></ol><blockquote>“A tent is a promise against the weather.”</blockquote><table><tbody><tr><td>Hall</td><td>Whom to see</td></tr><tr><td>B4</td><td>Alpine Outfitters</td></tr><tr><td>C1</td><td>Nordlys Reiser</td></tr></tbody></table>',
  },
  {
    title: 'قائمة أسئلة للمورد في دبي',
    ago: '6d',
    html: '<p>قائمة أسئلة للمورد في دبي</p><p>هل يمكن تسليم 200 خيمة قبل شهر مارس؟</p>',
  },
  {
    title: 'Customer call with Alpine Outfitters',
    ago: '8d',
    failure: 'No speech could be found in this recording.',
    talk: [],
  },
  {
    title: 'Numbers that I always forget',
    from: 'lena',
    ago: '9d',
    members: { robin: 'viewer' },
    html: '<p>Numbers that I always forget</p><p>Shelf height: 38 cm. Pallet: 120 × 80.</p>',
  },
  {
    title: 'What the stores need before winter',
    from: 'max',
    ago: '1d 5h',
    members: { robin: 'viewer' },
    html: '<p>What the stores need before winter</p><p>Heaters, salt, and somebody who answers the phone.</p>',
    tasks: [{ title: 'Order forty heaters for the stores', for: 'robin', dueIn: 2 }],
  },
  { title: 'Old password hints', ago: '30d', deleted: '2d', html: '<p>Old password hints</p><p>Nothing of use.</p>' },
];

/**
 * Written in lower case to fit into the middle of a sentence; `capital` adjusts them for titles.
 */
const subjects = [
  'tents',
  'the newsletter',
  'returns',
  'the Denver store',
  'repairs',
  'the price list',
  'the fair',
  'stock',
  'photos',
  'the catalogue',
];
const openings = ['Let us look at', 'Today we talk about', 'The first point is', 'I would like to speak about'];
/**
 * The `$` marks the place of the subject. Use it at most once in a sentence, because `about` fills
 * only the first one.
 */
const facts = [
  'The numbers for $ are better than last month.',
  'Customers keep asking about $ in the stores.',
  'There is a problem with $, and it costs us an hour every day.',
  'Nobody has looked at $ since the summer.',
  'We have two people for $ and need a third one.',
  'The supplier says that $ will be delayed.',
];
const endings = [
  'We decided to try it for a month.',
  'I will write it down and send it to everybody by Friday.',
  'Please ask the warehouse about it tomorrow.',
  'We agreed to talk about $ again next week.',
  'I will call them on Monday.',
];
const thoughts = [
  'Remember to ask about $.',
  'What if we showed $ in the window of the store?',
  'Three things about $: keep it short, keep it true, keep it kind.',
  'Somebody told me that $ could be much simpler.',
];

/**
 * With a string as the pattern, `replace` changes the first match only, and a text without `$`
 * comes back unchanged. A subject must not contain `$` itself, since that has a special meaning in
 * a replacement.
 */
const about = (text: string, subject: string) => text.replace('$', subject);
const capital = (text: string) => text.charAt(0).toUpperCase() + text.slice(1);

/** Creates a year of meetings and notes. The notes in `showcase` come first. */
export function makeNotes(chance: Chance, colleagues: string[], count: number): NoteSeed[] {
  // `count` includes the hand-written notes: 200 gives those ten and 190 more. A count below ten
  // still returns all ten, and then this callback never runs, so the division by `count` below
  // can't meet a zero.
  const more = Array.from({ length: Math.max(0, count - showcase.length) }, (_, index): NoteSeed => {
    const subject = chance.pick(subjects);
    // Spreads the notes evenly over the year, from newest to oldest. With a count of 200, index 0
    // is 10 days old, index 100 is 187.5 days, and the last one about 345. As `index` stays below
    // `count`, no age goes beyond 365 days.
    const ago = `${(10 + (index * 355) / count).toFixed(2)}d`;
    const notebook = chance.next() < 0.4 ? chance.pick(notebooks).title : undefined;
    // Odd positions become written notes and even ones meetings, so the first random note is a
    // meeting.
    if (index % 2) {
      const title = `${capital(subject)}, thought ${index + 1}`;
      // The title is repeated as the first paragraph, as in the hand-written notes. One to five
      // thoughts follow, each picked anew, so the same thought can come twice. The lines go
      // between the tags as they are, so a `<` or `&` in the lists above would be read as markup.
      const lines = [
        title,
        ...Array.from({ length: 1 + chance.below(5) }, () => about(chance.pick(thoughts), subject)),
      ];
      return { title, ago, notebook, html: lines.map((line) => `<p>${line}</p>`).join('') };
    }
    const people = ['robin', ...chance.some(colleagues, 1 + chance.below(4))];
    // One opening, two to five facts and two endings make five to eight sentences. Unlike `pick`,
    // `some` doesn't take the same sentence twice.
    const texts = [
      `${chance.pick(openings)} ${subject}.`,
      ...chance.some(facts, 2 + chance.below(4)),
      ...chance.some(endings, 2),
    ];
    // The speakers take turns in a fixed circle that Robin opens: with three people he says
    // sentences 1, 4 and 7. There are at most five people and at least five sentences, so
    // everybody speaks.
    const talk = texts.map((text, turn): [string, string] => [
      people[turn % people.length] ?? '',
      about(text, subject),
    ]);
    // The week comes from the position and not from the age, and starts again after 52: index 50
    // is week 51, and index 52 is week 1. Titles can therefore repeat, so don't use them as keys.
    return { title: `${capital(subject)}, week ${1 + (index % 52)}`, ago, notebook, talk };
  });
  return [...showcase, ...more];
}

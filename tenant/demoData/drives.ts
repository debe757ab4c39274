/*
 * Describes sample file drives as nested entries, where an entry with `entries` is a folder. The
 * hand-written lists are built once when the module loads, and `makeDrives` combines them with
 * generated departments and long numbered series. The hand-written entry objects are shared by all
 * calls, so changing one in place would show up in the next result. Only the departments use the
 * generator; the series depend on the index alone.
 */
import type { DriveSeed, EntrySeed } from '../drive/DriveSeed';
import type { Chance } from './chance';

/**
 * Pads each number to the width of `count`, so that sorting by name is also sorting by number: 9
 * entries run from '1' to '9', 12 from '01' to '12', and 1000 from '0001' to '1000'. `make` gets
 * this text, which starts at 1, and the index, which starts at 0.
 */
const series = (count: number, make: (number: string, index: number) => EntrySeed): EntrySeed[] =>
  Array.from({ length: count }, (_, index) => make(String(index + 1).padStart(String(count).length, '0'), index));

const endings = 'docx xlsx pptx pdf txt md csv odt ods odp jpg png mp3 mp4 zip json'.split(' ');
/**
 * Each topic is both a folder and the start of the file names in it, such as 'Size chart 4.pdf'.
 */
const topics = [
  'Price list',
  'Supplier call',
  'Packing plan',
  'Window display',
  'Repair guide',
  'Newsletter',
  'Training',
  'Size chart',
  'Customer survey',
  'Delivery notes',
  'Catalogue draft',
  'Store opening',
];

/**
 * Makes a folder for each year, with twelve topics of nine files, which is 108 files a year. The
 * age comes from the position in `years` and not from the year itself, so the newest year has to
 * come first. Files of the first year are 3 to 292 days old and those of the second 303 to 592, so
 * the years don't overlap and no file is newer than its folders. About a tenth of the files get
 * two to five versions.
 */
const department = (chance: Chance, people: string[], name: string, years: number[]): EntrySeed => ({
  name,
  entries: years.map((year, age) => ({
    name: String(year),
    ago: `${age * 300 + 2}d`,
    entries: topics.map((topic) => ({
      name: topic,
      ago: `${age * 300 + 3}d`,
      entries: series(9, (number) => ({
        name: `${topic} ${number}.${chance.pick(endings)}`,
        from: chance.pick(people),
        ago: `${age * 300 + 3 + chance.below(290)}d ${chance.below(23)}h`,
        ...(chance.next() < 0.1 && { versions: 2 + chance.below(4) }),
      })),
    })),
  })),
});

/**
 * Shared by four files below, which gives two with equal text and two with almost equal text. The
 * short one keeps the first four of the five lines, and the older one has a line more. Adding a
 * line here also changes how much the short file leaves out.
 */
const launchPlan = `Launch plan for the winter tent
The first two hundred tents are in the warehouse, the rest comes a week later.
We start quietly on Thursday. The newsletter goes out on Monday, with a picture by Chloé.
Priya runs the load test on Wednesday and writes down what she finds.
The summer tent stays in the shop until the last one is sold.`;

/**
 * Files for the top level of Robin's own drive, covering sizes, versions, shares, scan states,
 * other scripts and the trash. The `content` of the second lake picture spells out the drive and
 * the name of the first one, so a change to either name has to be made there too. The photo
 * numbers follow a fixed '20', so they run from IMG_2001 to IMG_2012.
 */
const looseFiles: EntrySeed[] = [
  ...series(9, (number, index) => ({ name: `Invoice 2026-${number}.pdf`, ago: `${index * 20 + 3}d` })),
  ...series(12, (number, index) => ({
    name: `IMG_20${number}.jpg`,
    ago: `${index + 1}d ${index}h`,
    content: `img ${index}`,
  })),
  { name: 'Lake at dawn.png', ago: '4h' },
  { name: 'Lake at dawn (1).png', ago: '3h', content: 'Robin Hale/Lake at dawn.png' },
  { name: 'Launch plan.docx', ago: '2h', text: launchPlan, versions: 4, shares: { lena: 'editor', noah: 'viewer' } },
  { name: 'Launch plan.pdf', ago: '1h', text: launchPlan, size: 48_200 },
  { name: 'Launch plan, short.txt', ago: '5h', text: launchPlan.split('\n').slice(0, 4).join('\n') },
  { name: 'Launch plan, older.txt', ago: '9h', text: `${launchPlan}\nNobody has to stay late for this.` },
  { name: 'Expenses.xlsx', ago: '1d', text: 'date;what;euro\n2026-03-02;Train to Lyon;148\n2026-03-04;Hotel;212' },
  { name: 'Team song.mp3', ago: '12d' },
  { name: 'Walk through the new store.mp4', ago: '6d' },
  { name: 'Trade fair slides.pptx', ago: '8d' },
  { name: 'Contract with Alpine Outfitters.pdf', ago: '9d' },
  { name: 'Samples from the supplier.zip', ago: '20m', scan: 'pending' },
  { name: 'Free tents.docx', ago: '2d', scan: 'infected' },
  { name: 'Notes from the train.md', ago: '15h' },
  { name: 'قائمة الأسعار.xlsx', ago: '11d' },
  { name: '🏕️ Ideas for summer.txt', ago: '13d' },
  { name: 'Old price list.xlsx', trashed: '2d' },
  { name: 'Drafts from March', trashed: '5d', entries: series(4, (number) => ({ name: `Draft ${number}.docx` })) },
];

/** File names that are risky, almost equal, or not allowed on some operating systems. */
const difficultNames: EntrySeed[] = [
  '..',
  '...txt',
  'CON.docx',
  'aux.txt',
  'Plan.docx',
  'plan.docx',
  'PLAN.docx',
  'a:b*c?.txt',
  '..\\..\\outside.txt',
  'ends with a dot.',
  'ends with a space ',
  '-rf.txt',
  'invoice\u202Efdp.exe',
  'Cafe\u0301.txt',
  'Caf\u00e9.txt',
  `${'A very long name '.repeat(14)}.docx`,
].map((name) => ({ name, ago: '40d' }));

/**
 * The departments draw from `chance` in the order in which they stand below: Work, Policies,
 * Tents, Stoves, Campaigns. Inserting one or adding a year changes the files of all departments
 * after it, but not the numbered series. In those, the index sets the variety: each ninth campaign
 * photo is a png, starting with 0001 and 0010, and the log at index 100 has a size of 300 + 3700 %
 * 2500, which is 1500.
 */
export function makeDrives(chance: Chance, people: string[]): DriveSeed[] {
  // Thirteen possible authors: five fixed people and the first eight of `people`. Robin isn't
  // among them, so the generated files outside his own drive come from others.
  const team = ['lena', 'noah', 'priya', 'amara', 'max', ...people.slice(0, 8)];
  // The drives differ in how Robin relates to them: as the owner, as a member with some role,
  // through `everybody`, or only through `shares` on single entries. Finance doesn't mention him
  // at all, and Lena's diary has no share although its neighbours do. Keep these differences when
  // adding entries, since they are what sets the cases apart.
  return [
    {
      name: 'Robin Hale',
      owner: 'robin',
      entries: [
        { name: 'Documents', ago: '1d', entries: [department(chance, ['robin'], 'Work', [2026, 2025])] },
        {
          name: 'Pictures',
          ago: '3d',
          entries: series(60, (number, index) => ({ name: `Summer ${number}.jpg`, ago: `${90 + index}d` })),
        },
        { name: 'Contracts', ago: '30d', shares: { eleni: 'viewer' }, entries: [{ name: 'Lease of the office.pdf' }] },
        { name: 'Empty folder', ago: '50d', entries: [] },
        { name: 'Difficult names', ago: '40d', entries: difficultNames },
        ...looseFiles,
      ],
    },
    {
      name: 'Company',
      members: { amara: 'manager' },
      everybody: 'viewer',
      entries: [
        { name: 'Handbook.pdf', ago: '20d', versions: 3 },
        { name: 'Holidays 2026.xlsx', ago: '100d' },
        department(chance, team, 'Policies', [2026]),
      ],
    },
    {
      name: 'Product',
      members: { lena: 'manager', robin: 'manager', noah: 'editor', priya: 'editor', chloe: 'commenter' },
      entries: [
        department(chance, team, 'Tents', [2026, 2025, 2024]),
        department(chance, team, 'Stoves', [2026, 2025, 2024]),
        { name: 'Roadmap.pptx', from: 'lena', ago: '3h', versions: 7 },
        { name: 'Interviews.docx', from: 'noah', ago: '5h', versions: 2 },
        { name: 'Prices.csv', from: 'priya', ago: '7h', versions: 12 },
      ],
    },
    {
      name: 'Marketing',
      members: { amara: 'manager', robin: 'editor', chloe: 'editor' },
      entries: [
        {
          name: 'Photos 2026',
          ago: '1d',
          entries: series(1000, (number, index) => ({
            name: `Campaign ${number}.${index % 9 ? 'jpg' : 'png'}`,
            from: 'chloe',
            ago: `${1 + (index % 200)}d`,
          })),
        },
        { name: 'Drone over Trondheim.mov', from: 'chloe', ago: '8d', size: 2_400_000_000 },
        department(chance, team, 'Campaigns', [2026, 2025]),
      ],
    },
    {
      name: 'Warehouse',
      members: { ivan: 'manager', robin: 'editor', tomas: 'editor' },
      entries: [
        {
          name: 'Scans',
          ago: '1h',
          entries: series(10_000, (number, index) => ({
            name: `Box ${number}.log`,
            from: index % 2 ? 'ivan' : 'tomas',
            ago: `${1 + (index % 300)}d`,
            size: 300 + ((index * 37) % 2500),
          })),
        },
      ],
    },
    {
      name: 'Store cameras',
      members: { max: 'manager', robin: 'editor' },
      megabytes: 2300,
      entries: [{ name: 'Denver, week 12.mp4', from: 'max', ago: '10d', size: 2_399_000_000 }],
    },
    { name: 'Finance', members: { eleni: 'manager' }, entries: [{ name: 'Salaries.xlsx', ago: '9d' }] },
    {
      name: 'Lena Fischer',
      owner: 'lena',
      entries: [
        {
          name: 'Sketches',
          ago: '2d',
          shares: { robin: 'editor' },
          entries: series(14, (n) => ({ name: `Sketch ${n}.png` })),
        },
        { name: 'Colours.pdf', ago: '4d', shares: { robin: 'commenter' } },
        { name: 'Diary.docx', ago: '1d' },
      ],
    },
    {
      name: 'Noah Lindqvist',
      owner: 'noah',
      entries: [{ name: 'Sales by week.xlsx', ago: '6h', shares: { robin: 'viewer', lena: 'viewer' }, versions: 5 }],
    },
  ];
}

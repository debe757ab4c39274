/*
 * Turns one fixed list of names into two groups of people: colleagues with a full profile, and any
 * number of directory entries that recombine the same first and last names. Each function starts
 * its own generator with a fixed seed, so a repeated call gives the same people and neither
 * function affects the other. The order of the names matters, because profile details depend on
 * the position and callers take slices of the keys.
 */
import type { PersonSeed } from '../CompanySeed';
import { Chance } from './chance';

const names =
  `Hannah Berger|Jonas Weiß|Sofia Marchetti|Luca Ferraro|Emma Nilsson|Oskar Dahl|Zofia Nowak|Piotr Zieliński|Camille Laurent|Hugo Moreau
Isabel Navarro|Diego Castillo|Mei Lin|Wei Zhang|Hiro Nakamura|Aiko Mori|Fatima Zahra Benali|Omar Haddad|Leila Rahimi|Daniel Osei
Nia Adeyemi|Thabo Mokoena|Ananya Iyer|Rohan Mehta|Grace Thornton|Ethan Brooks|Olivia Carter|Liam Murphy|Saoirse Byrne|Callum Reid
Marta Kowalska|Viktor Petrov|Elena Popescu|Andrei Ionescu|Katarina Horvat|Matej Novák|Anneke de Vries|Bram Jansen|Freja Sørensen|Mikkel Holm
Valentina Rojas|Mateo Silva|Beatriz Costa|Joaquín Ibáñez|Tuğba Yılmaz|Emre Demir`
    .split(/[|\n]/)
    .map((name) => name.trim());

const titles = [
  'Store manager',
  'Customer care',
  'Software engineer',
  'Buyer, hardware',
  'Pattern maker',
  'Accounting',
  'Logistics planner',
  'Brand designer',
  'Quality assurance',
  'People partner',
  'Repair workshop',
  'Event manager',
  'Translator',
  'IT support',
  'Sustainability lead',
];
const statuses = [
  { emoji: '📅', text: 'In meetings' },
  { emoji: '🏠', text: 'Working from home' },
  { emoji: '🤒', text: 'Out sick' },
  { emoji: '🚆', text: 'On the train until 14:00' },
  { emoji: '🧗', text: '' },
];
/**
 * Taken by position, not drawn: the people at 2, 7, 12 and 17 get the entries 2, 3, 0 and 1.
 */
const shifts = [
  { location: 'Denver store', role: 'Shift lead' },
  { location: 'Denver store', role: 'Sales' },
  { location: 'Denver store' },
  { location: 'Hamburg warehouse', role: 'Forklift driver' },
];
const backgrounds = ['#f2b872', '#a9c7e8', '#8fb7a0', '#e6d3a3', '#f3c6cc', '#c9b3e0', '#b9cdbb', '#9fd0d6', '#e7b8a0'];
const skins = ['#f3cfb5', '#f0c8ad', '#e8b99a', '#c98f68', '#b57a52', '#8d5b3c', '#6f4630'];
const hairs = ['#1d1714', '#4a2f22', '#b5793d', '#8c3b22', '#5b5b5b', '#d9b36c', '#14100e'];
const clothes = ['#2f6f5e', '#7a4b8c', '#d8563f', '#39577a', '#33475b', '#c78a1f', '#3d7d8a', '#20303a'];

/**
 * Makes a plain a-z key. NFD splits an accented letter into its base letter and a mark, and the
 * last step removes the marks, spaces and hyphens. The letters ß, ı, ø and ł don't split, so
 * without their own replacements they would vanish: 'Weiß' becomes 'weiss', not 'wei'. Other seeds
 * use these keys as plain strings, for example 'oliviacarter' in the calendar, so a changed name
 * needs a change there too.
 */
const keyOf = (name: string): string =>
  name
    .normalize('NFD')
    .toLowerCase()
    .replace(/ß/g, 'ss')
    .replace(/ı/g, 'i')
    .replace(/ø/g, 'o')
    .replace(/ł/g, 'l')
    .replace(/[^a-z]/g, '');

/** Creates a colleague for each of the `names`. Some have a portrait, and some are online. */
export function makeColleagues(): Record<string, PersonSeed> {
  const chance = new Chance(11);
  return Object.fromEntries(
    names.map((name, index) => {
      const key = keyOf(name);
      // The position decides which optional fields exist; a false condition spreads nothing. At
      // position 2 there is no portrait, but the person is online and has a shift. Portrait values
      // are drawn only where a portrait exists, so changing that condition also changes the titles
      // of the people after it.
      const person: PersonSeed = {
        name,
        email: `${key}@acme.example`,
        title: chance.pick(titles),
        ...(index % 3 !== 2 && {
          portrait: {
            background: chance.pick(backgrounds),
            skin: chance.pick(skins),
            hair: chance.pick(hairs),
            clothes: chance.pick(clothes),
            longHair: chance.next() < 0.5,
          },
        }),
        ...(index % 5 < 3 && { presence: index % 5 === 1 ? ('idle' as const) : ('online' as const) }),
        ...(index % 7 === 3 && { status: chance.pick(statuses) }),
        ...(index % 5 === 2 && { shift: shifts[index % shifts.length] }),
      };
      return [key, person];
    }),
  );
}

/** Creates colleagues who are in the directory, but in no room. */
export function makeDirectory(count: number): Record<string, PersonSeed> {
  const pairs = names.map((name) => name.split(' '));
  const chance = new Chance(23);
  return Object.fromEntries(
    Array.from({ length: Math.max(count, 0) }, (_, index) => {
      // The first name changes with each entry and the last name after each full round of 46.
      // Index 46 therefore joins the first person's first name with the second person's last name.
      // Pairs repeat after 2,116 entries, and the number at the end keeps names, addresses and
      // keys distinct.
      const [first = ''] = pairs[index % pairs.length] ?? [];
      const last = pairs[Math.floor(index / pairs.length) % pairs.length]?.slice(1).join(' ');
      const name = `${first} ${last} ${index + 1}`;
      const email = `${keyOf(`${first}${last}`)}.${index + 1}@acme.example`;
      return [`directory${index + 1}`, { name, email, title: chance.pick(titles), isApart: true }];
    }),
  );
}

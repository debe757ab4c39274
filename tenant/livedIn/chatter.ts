/*
 * Makes lists of messages that fill a room, either as conversations or as a long log. Each
 * scripted talk is one line of text, split at "|"; the digit in front of each part becomes a
 * speaker index that starts at 0. Both generators count the age of their messages down towards
 * now, and take every random choice from the `chance` that the caller passes in.
 */
import type { MessageSeed } from '../CompanySeed';
import type { Chance } from './chance';

/** Short talks among two to four people; a digit says who speaks. */
const talks =
  `1 Does anybody know where the spare tent poles went?|2 Shelf 14, behind the stoves.|1 Found them, thank you!
1 The supplier moved the delivery to Thursday.|2 Again? That is the third time this year.|3 I can call them. I know the dispatcher.|1 That would be great.
1 Who wants to come along to the climbing hall tonight?|2 Me! Seven o'clock?|3 I'll be late, start without me.|1 Perfect, see you there 🧗
1 I put the photos of the new jackets into the shared folder.|2 The red one looks amazing.|1 That's my favourite too.
1 Is the returns page broken for anybody else?|2 Works for me. Which browser?|1 An old tablet in the store.|3 I can reproduce it. Give me half an hour.|3 Fixed, please reload.|1 It works again, you are fast!
1 Reminder: please enter your holidays until Friday.|2 Done.|3 Done as well.
1 The customer from yesterday wrote again. She loves the repaired backpack ❤️|2 That made my morning.
1 Can we move our meeting to 15:30?|2 Fine with me.|1 Moved. Same room.
1 How many pairs of the trail shoe are left in 42?|2 Eleven here, four in Hamburg.|1 Please put two aside for a customer.|2 They are at the counter, under your name.
1 I have drafted the text for the newsletter. Two questions are marked in yellow.|2 Read it. I'd cut the second paragraph, the rest is lovely.|1 Shorter it is.
1 The heating on the second floor makes funny noises.|2 It is older than all of us.|3 The technician comes at two.
1 Numbers for last week: +12 % online, +3 % in the stores.|2 🎉|3 What happened online?|1 The video with the tent in the storm. 400,000 views.
1 Does this zip feel right to you? It catches at the end.|2 Mine does as well. I'll tell the factory.|1 Thanks. Better now than in spring.
1 There is cake in the kitchen 🍰|2 On my way.|3 Is there any left?|1 Two pieces. Run.
1 Could somebody translate two sentences into Polish?|2 Send them over.|1 You're a star.
1 The printer on the third floor is out of toner.|2 New one is in the cupboard next to it.
1 I am on the train and the connection is bad. Messages may take a while.|2 No hurry, safe travels!`
    .split('\n')
    .map((talk) => talk.split('|').map((line) => ({ who: Number(line[0]) - 1, text: line.slice(2) })));

const reactions = ['👍', '❤️', '😂', '🎉', '🙏', '👀', '💯'];
const DAY_HOURS = 24;

/** Talks over so many days, the latest a little while ago. */
export function makeChatter(chance: Chance, people: string[], days: number, talksADay = 1.5): MessageSeed[] {
  const messages: MessageSeed[] = [];
  // With `days` = 1 and 1.5 talks a day, `day` is 1, then about 0.33, then negative: two talks,
  // based on 24 and 8 hours ago.
  for (let day = days; day > 0; day -= 1 / talksADay) {
    const talk = chance.pick(talks);
    const speakers = chance.some(people, 4);
    let hours = day * DAY_HOURS - chance.next() * 5;
    for (const { who, text } of talk) {
      // The remainder lets a small group play a longer script: with two speakers, digit 3 has
      // index 2, and 2 % 2 = 0 is the first speaker again. Without speakers the index is NaN and
      // the sender is empty.
      const from = speakers[who % speakers.length] ?? '';
      const isLiked = chance.next() < 0.12;
      // The age is at least 0.2 hours, which is 12 minutes, so a late talk can't run into the
      // future.
      messages.push({
        from,
        ago: `${Math.max(hours, 0.2).toFixed(3)}h`,
        text,
        ...(isLiked && { reactions: { [chance.pick(reactions)]: chance.some(people, 1 + chance.below(3)) } }),
      });
      // The next line of the talk is younger by at least 0.01 hours, or 36 seconds.
      hours -= 0.01 + chance.next() * 0.15;
    }
  }
  return messages;
}

const goods = [
  'tents',
  'stoves',
  'sleeping bags',
  'boots',
  'ropes',
  'head lamps',
  'jackets',
  'bottles',
  'maps',
  'bags',
];
const places = ['Porto', 'Hamburg', 'Osaka', 'Gdańsk', 'Lyon', 'Trondheim', 'Zürich', 'Dubai'];

/** One short line after the other, for everything that must stay quick in a room that has them all. */
export function makeWarehouseLog(chance: Chance, people: string[], count: number): MessageSeed[] {
  // All five texts are built before one is picked, so each message makes the same calls to
  // `chance`, whichever text wins.
  return Array.from({ length: count }, (_, index) => {
    const pallets = 1 + chance.below(40);
    const text = chance.pick([
      `Dock ${1 + chance.below(9)}: ${pallets} pallets of ${chance.pick(goods)} from ${chance.pick(places)}.`,
      `${pallets} ${chance.pick(goods)} picked for ${chance.pick(places)}, all complete.`,
      `Order ${100_000 + index}: one box damaged, ${chance.pick(goods)} are fine.`,
      `Truck for ${chance.pick(places)} has left.`,
      `Shelf ${1 + chance.below(60)} counted: ${chance.below(900)} ${chance.pick(goods)}. The list said ${chance.below(900)}, please check again before the weekend.`,
    ]);
    // The ages fall in steps of four minutes and end at nine: a `count` of 3 gives 17, 13 and 9
    // minutes.
    return { from: chance.pick(people), ago: `${((count - index) * 4 + 5).toFixed(0)}m`, text };
  });
}

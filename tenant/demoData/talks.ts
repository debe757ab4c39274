/*
 * Supplies random small talk for demo chats. On import, the text block is split at line breaks
 * into conversations and at bars into messages; the first character of a message is its speaker,
 * so there can be at most nine. A picker then hands out one conversation per call and fills in the
 * words in braces. Each picker keeps its own list of conversations still to come, while the
 * history `had` belongs to the caller and can be shared between pickers.
 */
import type { Chance } from './chance';

/**
 * Sample conversations, one per line. Each message begins with the number of its speaker. Words in braces are replaced
 * with random ones.
 */
const talks =
  `1 Does anybody know where the spare tent poles went?|2 Shelf {shelf}, behind the {goods}.|1 Found them, thank you!
1 The supplier moved the delivery to {day}.|2 Again? That is the third time this year.|3 I can call them. I know the dispatcher.|1 That would be great.
1 Who wants to come along to the climbing hall tonight?|2 Me! Seven o'clock?|3 I'll be late, start without me.|1 Perfect, see you there 🧗
1 I put the photos of the new {goods} into the shared folder.|2 The red ones look amazing.|1 My favourites too.
1 Is the returns page broken for anybody else?|2 Works for me. Which browser?|1 An old tablet in the store.|3 I can reproduce it. Give me half an hour.|3 Fixed, please reload.|1 It works again, you are fast!
1 Reminder: please enter your holidays until {day}.|2 Done.|3 Done as well.
1 The customer from {place} wrote again. She loves the repaired backpack ❤️|2 That made my morning.
1 Can we move our meeting to 15:30?|2 Fine with me.|1 Moved. Same room.
1 How many {goods} are left?|2 {number} here, four in {place}.|1 Please put two aside for a customer.|2 They are at the counter, under your name.
1 I have drafted the text for the newsletter. Two questions are marked in yellow.|2 Read it. I'd cut the second paragraph, the rest is lovely.|1 Shorter it is.
1 The heating on the second floor makes funny noises.|2 It is older than all of us.|3 The technician comes on {day}.
1 Numbers for last week: +{number} % online, +3 % in the stores.|2 🎉|3 What happened online?|1 The video with the tent in the storm.
1 Does this zip feel right to you? It catches at the end.|2 Mine does as well. I'll tell the factory.|1 Thanks. Better now than in spring.
1 There is cake in the kitchen 🍰|2 On my way.|3 Is there any left?|1 Two pieces. Run.
1 Could somebody translate two sentences for {place}?|2 Send them over.|1 You're a star.
1 The printer on the third floor is out of toner.|2 New one is in the cupboard next to it.
1 I am on the train to {place} and the connection is bad. Messages may take a while.|2 No hurry, safe travels!
1 {place} asks for {number} more {goods} before the weekend.|2 We can send half of them today.|1 That helps already.
1 First snow in {place}!|2 Then the phones will ring on {day}.|3 Good thing that the {goods} are here.
1 The truck from {place} is early. Who can open dock {dock}?|2 On my way down.
1 Somebody left their keys at the coffee machine. Green ribbon.|2 Mine! I was just turning my bag inside out.
1 The fair in {place} wants to know how many we are.|2 Four, and the big tent.|1 Booked for {day}.
1 Two boxes of {goods} came without a label.|2 Take a picture, I'll ask {place}.|1 Sent. One of them is from a shop nobody knows.
1 A class from the school next door would like to see the workshop.|2 {day} is quiet, let them come.|3 I can show them how to mend a zip.
1 The price tags for the {goods} say last year's price.|2 New ones are printing.|1 Thank you, the store opens in an hour.
1 Small win: {number} reviews for the {goods} this week, all with five stars.|2 ⭐️⭐️⭐️⭐️⭐️
1 Does the projector in the blue room work again?|2 Only if you hold the cable.|3 I ordered a new cable on {day}.
1 I'm off to {place} until {day}. Ask Noah about the orders.|2 Enjoy! Bring us something sweet.
1 The window display needs one more idea.|2 {goods}, hanging from the ceiling?|1 I'll fetch the ladder.
1 A customer asks whether we rent out {goods}.|2 In {place} we do, from next month on.|1 She'll be happy to hear that.
1 The alarm went off at six, it was only the cat.|2 We have a cat?|3 We do now.
1 The new colleague in {place} starts on {day}.|2 Laptop is ready.|3 I'll take them to lunch.
1 Stocktaking: shelf {shelf} has {number} {goods} more than the list.|2 Those came back from the fair.|1 Mystery solved.
1 The survey is closed: {number} answers.|2 What do people want most?|1 Longer opening hours on {day}.
1 My bike has a flat tyre. Does anybody drive past the station?|2 I do, at half past five.|1 You save my evening.`
    .split('\n')
    .map((talk) => talk.split('|').map((line) => ({ who: Number(line[0]) - 1, text: line.slice(2) })));

/**
 * Plural and in lower case, because the sentences use them that way, as in "How many {goods} are
 * left?".
 */
export const goods = [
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
export const places = ['Porto', 'Hamburg', 'Osaka', 'Gdańsk', 'Lyon', 'Trondheim', 'Zürich', 'Dubai'];
const days = ['Monday', 'Tuesday', 'Wednesday', 'Thursday', 'Friday'];

/**
 * `who` counts from 0, while the text block counts from 1, so it can serve as an index into a list
 * of people. The same type is used before and after the braces are filled.
 */
export type Talk = { who: number; text: string }[];

/** Returns a random conversation for this number of people. Avoids recent conversations. */
export type TalkPicker = (people: number) => Talk;

/** Number of recently used conversations that are remembered, so that they aren't repeated soon. */
const MEMORY = Math.floor((talks.length * 2) / 3);

/**
 * Returns a function that picks random conversations. The function adds each conversation to `had`, so that it isn't
 * repeated soon.
 */
export function createTalkPicker(chance: Chance, had: Talk[] = []): TalkPicker {
  // Conversations that this picker can still use, with the next one at the end. It starts empty,
  // so the first call fills it.
  let rest: Talk[] = [];
  return (people) => {
    // With two people, speakers 0 and 1 fit, and a conversation with a third speaker is left for a
    // bigger group.
    const fits = (talk: Talk) => talk.every(({ who }) => who < people);
    // Refills as soon as nothing left suits this number of people, even if conversations for more
    // people remain. Those return with the new list.
    if (!rest.some(fits)) {
      // Conversations missing from the recent history get -1 and end up last, so they are taken
      // first. If A was used before B, the order becomes B, A, then the unused ones. The sort is
      // stable, so the unused ones keep their random order.
      const lately = had.slice(-MEMORY);
      // Conversations are taken from the end of this list, so the most recently used ones are moved to the front.
      rest = chance.some(talks, talks.length).sort((one, other) => lately.lastIndexOf(other) - lately.lastIndexOf(one));
    }
    // Every conversation has at least two speakers, so for one person nothing fits even after a
    // refill, and the result is empty.
    const talk = rest.findLast(fits) ?? [];
    // The original object is remembered, with its braces, because `lastIndexOf` above and the
    // filter below compare by identity. The filled copy would never be found again.
    had.push(talk);
    rest = rest.filter((each) => each !== talk);
    // Drawn once per call, so a word that occurs in several messages of one conversation stays the
    // same. The added 1 turns a drawn 0 into shelf 1 or dock 1.
    const words: Record<string, string> = {
      goods: chance.pick(goods),
      place: chance.pick(places),
      day: chance.pick(days),
      number: String(5 + chance.below(60)),
      shelf: String(1 + chance.below(60)),
      dock: String(1 + chance.below(9)),
    };
    // A name in braces that `words` doesn't have disappears from the text without an error.
    const fill = (text: string) => text.replace(/\{(\w+)\}/g, (_, name) => words[name] ?? '');
    // Builds new messages, so the templates keep their braces for the next use. The capital is for
    // sentences that begin with a placeholder: "{goods}, hanging from the ceiling?" becomes
    // "Tents, hanging from the ceiling?".
    return talk.map(({ who, text }) => {
      const filled = fill(text);
      return { who, text: filled.slice(0, 1).toUpperCase() + filled.slice(1) };
    });
  };
}

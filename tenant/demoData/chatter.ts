/*
 * Makes the messages of sample rooms, with their age written as text such as `7.250h` or `9m`.
 * Conversations are played by a few drawn speakers from the oldest day towards now, and the log
 * fills fixed sentences with random values. Both advance the generator they are given, so the
 * order in which rooms are made decides their content.
 */
import type { MessageSeed } from '../CompanySeed';
import type { Chance } from './chance';
import { createTalkPicker, goods, places, type TalkPicker } from './talks';

const reactions = ['👍', '❤️', '😂', '🎉', '🙏', '👀', '💯'];
const DAY_HOURS = 24;

/**
 * Creates sample conversations for the last `days` days. The newest one comes from `latestTalk`, which all rooms share,
 * so that they don't end with the same message.
 */
export function makeChatter(
  { chance, latestTalk }: { chance: Chance; latestTalk: TalkPicker },
  people: string[],
  days: number,
  talksADay = 1.5,
): MessageSeed[] {
  const messages: MessageSeed[] = [];
  const earlierTalk = createTalkPicker(chance);
  const pause = 1 / talksADay;
  for (let day = days; day > 0; day -= pause) {
    const speakers = chance.some(people, 4);
    // `day > pause` is false only in the last round, so a room ends with one talk from
    // `latestTalk`. For 3 days at 1.5 talks a day, `day` is about 3, 2.33, 1.67, 1 and 0.33, and
    // only 0.33 is below the pause of 0.67.
    const talk = (day > pause ? earlierTalk : latestTalk)(speakers.length);
    let hours = day * DAY_HOURS - chance.next() * 5;
    for (const { who, text } of talk) {
      const from = speakers[who] ?? '';
      const isLiked = chance.next() < 0.12;
      // In the last talk `hours` can fall below zero. The limit of 0.2 keeps each message at least
      // 12 minutes old.
      messages.push({
        from,
        ago: `${Math.max(hours, 0.2).toFixed(3)}h`,
        text,
        ...(isLiked && { reactions: { [chance.pick(reactions)]: chance.some(people, 1 + chance.below(3)) } }),
      });
      hours -= 0.01 + chance.next() * 0.15;
    }
  }
  return messages;
}

/** Creates very many short messages for one room, for testing performance. */
export function makeWarehouseLog(chance: Chance, people: string[], count: number): MessageSeed[] {
  return Array.from({ length: count }, (_, index) => {
    const pallets = 1 + chance.below(40);
    const text = chance.pick([
      `Dock ${1 + chance.below(9)}: ${pallets} pallets of ${chance.pick(goods)} from ${chance.pick(places)}.`,
      `${pallets} ${chance.pick(goods)} picked for ${chance.pick(places)}, all complete.`,
      `Order ${100_000 + index}: one box damaged, ${chance.pick(goods)} are fine.`,
      `Truck for ${chance.pick(places)} has left.`,
      `Shelf ${1 + chance.below(60)} counted: ${chance.below(900)} ${chance.pick(goods)}. The list said ${chance.below(900)}, please check again before the weekend.`,
    ]);
    // The oldest message comes first: of 20,000, the first is 80,005 minutes old and the last 9.
    return { from: chance.pick(people), ago: `${((count - index) * 4 + 5).toFixed(0)}m`, text };
  });
}

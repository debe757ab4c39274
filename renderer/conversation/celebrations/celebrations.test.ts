// @vitest-environment jsdom
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { setLocalPref } from '../../preferences/localPref';
import { buildCelebrationPieces } from './buildCelebrationPieces';
import { loadCelebratedIds, saveCelebratedIds } from './celebratedIds';
import { celebrationEffectTable } from './celebrationEffectTable';
import { normalizeCelebrationText } from './celebrationMatcher';
import { celebrationPhrases } from './celebrationPhrases';
import type { CelebrationCandidate } from './celebrationViews';
import { celebrationWatcher } from './celebrationWatcher';
import { detectCelebration } from './detectCelebration';

// A text of emoji alone is decided by its first emoji, so 🎂 🎉 gives balloons. In "🎉 lunch?" the
// letters end the emoji check, and no phrase matches either. Among phrases, the match found first
// in the text wins: "We did it, happy new year" gives the trophy, not the effect for new year.
it.each([
  ['Congrats on your wedding!!', 'wedding'],
  ['Congrats!', 'confetti'],
  ['congratsss', null],
  ['HAPPY 5TH WORK-ANNIVERSARY', 'confetti'],
  ['happy 12th wedding anniversary', 'wedding'],
  ['happy 1234th birthday', null],
  ["Let's celebrate happy hour", null],
  ['unhappy birthday', null],
  ['🎂 🎉', 'balloons'],
  ['🎉 lunch?', null],
  ['🎅🏽', 'snow'],
  ['🏳️‍🌈🎉', 'rainbow'],
  ['메리크리스마스', 'snow'],
  ['今天祝你生日快乐啊', 'balloons'],
  ['İyi bayramlar', 'stars'],
  ['恭喜发财', 'lanterns'],
  ['Season&#39;s greetings', 'snow'],
  ['We did it, happy new year', 'trophy'],
  ['', null],
])('a message with the text %j starts the effect %s', (text, effect) => expect(detectCelebration(text)).toBe(effect));

it('every phrase in the table starts its effect, and every effect has a phrase', () => {
  // Some phrases contain the placeholder {nth}, which stands for an ordinal, so a real one is
  // filled in before the check.
  const missed = celebrationPhrases.flatMap(({ effect, phrases, emoji = [] }) =>
    [...phrases, ...emoji].filter((phrase) => detectCelebration(phrase.replace('{nth}', '5th')) !== effect),
  );
  expect(missed).toEqual([]);
  // The effects aren't deduplicated here, so a second group for the same effect would fail too.
  expect(celebrationPhrases.map(({ effect }) => effect).sort()).toEqual(Object.keys(celebrationEffectTable).sort());
  const phrases = celebrationPhrases.flatMap((group) => group.phrases);
  // 735 phrases give 734 different normalized texts, so exactly two of them become equal. Whoever
  // adds a phrase must raise both numbers. If only the first one grows, the new phrase repeats an
  // existing one.
  expect([phrases.length, new Set(phrases.map(normalizeCelebrationText)).size]).toEqual([735, 734]);
});

describe('buildCelebrationPieces', () => {
  // A constant instead of random numbers makes the pieces predictable, so exact values can be
  // compared.
  const half = () => 0.5;

  it('the same random numbers always give the same pieces of an effect', () => {
    expect(buildCelebrationPieces('confetti', half)[7]).toEqual({
      motion: 'fall',
      x: 50,
      y: 0,
      delay: 200,
      duration: 1500,
      rotate: 0,
      sway: 0,
      size: 0,
      color: 'var(--accent)',
      glyph: null,
    });
    // The moon is looked up as the last piece, so its position in the list matters.
    const moon = buildCelebrationPieces('stars', half).at(-1);
    expect(moon).toMatchObject({ motion: 'rise', glyph: '🌙', size: 64, color: '', duration: 3300 });
  });

  it('fireworks explode one after the other, each in 18 directions', () => {
    const sparks = buildCelebrationPieces('fireworks', half);
    expect(sparks).toHaveLength(90);
    // 90 sparks are 5 explosions of 18. Index 18 is therefore the first spark of the second
    // explosion, and the directions are 360 / 18 = 20 degrees apart.
    expect(sparks.slice(18, 21)).toMatchObject([
      { delay: 455, rotate: 0 },
      { delay: 455, rotate: 20 },
      { delay: 455, rotate: 40 },
    ]);
  });
});

describe('celebrationWatcher', () => {
  const celebrate = vi.fn();
  const now = Date.parse('2024-05-01T12:00:00Z');
  let watcher: ReturnType<typeof celebrationWatcher>;
  let isHidden = false;

  // By default a message is one second old, comes from someone else and has a text that starts
  // confetti. A test overrides only what should prevent or change that.
  const message = (id: string, more: Partial<CelebrationCandidate> = {}): CelebrationCandidate => ({
    id,
    key: id,
    text: 'congrats',
    createdAt: now - 1000,
    quiet: false,
    mine: false,
    ...more,
  });
  const show = (...messages: CelebrationCandidate[]) => watcher.show({ where: 'G1', messages });

  beforeEach(() => {
    // The fake clock drives both the delay after opening and `Date.now()`, against which the age
    // of a message is measured.
    vi.useFakeTimers({ now });
    // The getter reads `isHidden` at each access, so a test can hide or show the window midway.
    vi.spyOn(document, 'hidden', 'get').mockImplementation(() => isHidden);
    isHidden = false;
    // Must come before `loadCelebratedIds`, or the IDs saved by the previous test would suppress
    // effects in this one.
    localStorage.clear();
    celebrate.mockClear();
    watcher = celebrationWatcher({ ids: loadCelebratedIds() }, celebrate);
  });
  afterEach(() => {
    // Removes the listener from the shared document. Otherwise watchers of earlier tests would
    // react to the visibility events of later ones.
    watcher.end();
    vi.useRealTimers();
  });

  it('plays the effect of a recent message shortly after the chat was opened, and only once', () => {
    show(message('a', { text: 'happy birthday' }), message('b'));
    expect(celebrate).not.toHaveBeenCalled();
    vi.advanceTimersByTime(300);
    expect(celebrate.mock.calls).toEqual([['confetti']]);
    // Going to another chat and back makes the next call count as opening again. Only the saved
    // IDs then prevent a second effect.
    watcher.show({ where: 'G2', messages: [] });
    show(message('a'), message('b'));
    vi.advanceTimersByTime(300);
    expect(celebrate).toHaveBeenCalledTimes(1);
    // The ID of the birthday message is saved too, although only the confetti of the newer message
    // was played.
    expect([...loadCelebratedIds()]).toEqual(['a', 'b']);
  });

  it('plays the effect of a new message at once, and not again when the message gets another ID', () => {
    // This message starts no effect, but makes the chat count as already open. The next effect is
    // therefore played without a timer.
    show(message('old', { text: 'hello' }));
    show(message('old', { text: 'hello' }), message('pending_1', { key: 'uuid', mine: true }));
    expect(celebrate).toHaveBeenCalledTimes(1);
    // The key is already known, so the watcher saves the new ID. The next call depends on that,
    // because there the key has changed as well and only the new ID is left to recognize the
    // message.
    show(message('old', { text: 'hello' }), message('5_1_9', { key: 'uuid', mine: true }));
    show(message('old', { text: 'hello' }), message('5_1_9', { mine: true }));
    expect(celebrate).toHaveBeenCalledTimes(1);
  });

  it('plays no effect for old messages and system messages, or when effects are turned off', () => {
    show(message('x', { text: 'hello' }));
    const minutes = (count: number) => now - count * 60_000;
    // Own messages count as new for 2 minutes, so 3 minutes is too old.
    show(message('mine', { mine: true, createdAt: minutes(3) }), message('notice', { quiet: true }));
    // For messages of others the limit is one day, or 1440 minutes. 1441 is just past it.
    show(message('yesterday', { createdAt: minutes(1441) }));
    setLocalPref({ celebrationEffects: false });
    show(message('off'));
    expect(celebrate).not.toHaveBeenCalled();
    expect(loadCelebratedIds().size).toBe(0);
  });

  it('waits with an effect until the window is visible, and drops it if another chat is opened before that', () => {
    isHidden = true;
    show(message('x', { text: 'hello' }));
    // The chat is already open, so the watcher tries to play at once, finds the window hidden and
    // keeps the effect without a timer.
    show(message('x', { text: 'hello' }), message('y'));
    const shown = () => {
      isHidden = false;
      document.dispatchEvent(new Event('visibilitychange'));
    };
    expect(celebrate).not.toHaveBeenCalled();
    shown();
    expect(celebrate).toHaveBeenCalledTimes(1);
    isHidden = true;
    show(message('z'));
    // The waiting effect belongs to G1, so showing G2 discards it and the visibility event finds
    // nothing to play.
    watcher.show({ where: 'G2', messages: [] });
    shown();
    expect(celebrate).toHaveBeenCalledTimes(1);
  });
});

it('saves the 500 message IDs that were added last', () => {
  // A set keeps the order of insertion. Of the IDs 0 to 509 the first ten are dropped, so the
  // oldest one left is 10.
  const ids = new Set(Array.from({ length: 510 }, (_, id) => String(id)));
  expect([...saveCelebratedIds(ids)][0]).toBe('10');
  // Saved data that can't be parsed counts as no IDs instead of causing an error.
  localStorage.setItem('celebratedMessageIds', '{');
  expect(loadCelebratedIds().size).toBe(0);
});

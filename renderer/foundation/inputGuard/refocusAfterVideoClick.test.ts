// @vitest-environment jsdom
import { beforeEach, expect, test } from 'vitest';
import { guardInput } from './guardInput';

// Runs once for all tests. The video listeners sit on `window`, so they survive when the body is
// replaced before each test.
guardInput();

const find = <Kind extends HTMLElement>(id: string) => document.getElementById(id) as Kind;

beforeEach(() => {
  document.body.innerHTML = '<textarea id="text"></textarea><video id="film" tabindex="0"></video>';
  // jsdom computes no layout, so each element would have an empty list of boxes, as if it were
  // hidden. One fake box makes both look displayed.
  for (const element of document.body.children) element.getClientRects = () => [{}] as unknown as DOMRectList;
});

/**
 * Simulates a click on one of the buttons that the browser shows in a video. Returns the IDs of the elements that get
 * the focus.
 */
function pressFilm(deed: string): string[] {
  const film = find('film');
  const led: string[] = [];
  film.dispatchEvent(new Event('pointerdown', { bubbles: true }));
  film.focus();
  // Replaced only after the real `focus()`, whose `focusin` event tells the guard which element
  // the video took the focus from. The fakes record calls without moving the focus, so the video
  // is still the active element when `deed` arrives, which the guard requires.
  for (const each of [film, find('text')]) each.focus = () => void led.push(each.id);
  film.dispatchEvent(new Event(deed));
  return led;
}

test.each([
  ['', 'film'],
  ['see you', 'text'],
])('when the text box contains "%s", a click on a video’s built-in button moves the focus to "%s"', (words, place) => {
  find<HTMLTextAreaElement>('text').value = words;
  find('text').focus();
  find('text').dispatchEvent(new KeyboardEvent('keydown', { key: 'u', bubbles: true }));
  find('film').dispatchEvent(new MouseEvent('pointermove', { bubbles: true }));
  expect(pressFilm('volumechange')).toEqual([place]);
});

test('a video’s built-in button keeps the focus if the user has reached it with Tab', () => {
  // The order matters: Tab must come after the movement, because it clears the pointed element.
  // The guard then ignores the event although the video has the focus.
  find('film').dispatchEvent(new MouseEvent('pointermove', { bubbles: true }));
  find('film').dispatchEvent(new KeyboardEvent('keydown', { key: 'Tab', bubbles: true }));
  expect(pressFilm('volumechange')).toEqual([]);
});

test('a video gets the focus when it replaces the play button that the user has pressed', () => {
  const film = find<HTMLVideoElement>('film');
  film.autoplay = true;
  film.dispatchEvent(new Event('loadstart'));
  expect(document.activeElement).toBe(film);
});

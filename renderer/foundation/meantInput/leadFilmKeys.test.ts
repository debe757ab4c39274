// @vitest-environment jsdom
import { beforeEach, expect, test } from 'vitest';
import { guardInput } from './guardInput';

guardInput();

const find = <Kind extends HTMLElement>(id: string) => document.getElementById(id) as Kind;

beforeEach(() => {
  document.body.innerHTML = '<textarea id="text"></textarea><video id="film" tabindex="0"></video>';
  for (const element of document.body.children) element.getClientRects = () => [{}] as unknown as DOMRectList;
});

/**
 * Presses a button of the video's own controls, and returns the IDs of the elements that get the focus. The page sees
 * that the video has the focus, but receives no keys from it.
 */
function pressFilm(deed: string): string[] {
  const film = find('film');
  const led: string[] = [];
  film.dispatchEvent(new Event('pointerdown', { bubbles: true }));
  film.focus();
  for (const each of [film, find('text')]) each.focus = () => void led.push(each.id);
  film.dispatchEvent(new Event(deed));
  return led;
}

test.each([
  ['', 'film'],
  ['see you', 'text'],
])('a click on a video’s own button, after writing "%s", moves the focus to the %s', (words, place) => {
  find<HTMLTextAreaElement>('text').value = words;
  find('text').focus();
  find('text').dispatchEvent(new KeyboardEvent('keydown', { key: 'u', bubbles: true }));
  find('film').dispatchEvent(new MouseEvent('pointermove', { bubbles: true }));
  expect(pressFilm('volumechange')).toEqual([place]);
});

test('keeps the focus on a video’s own button that was reached with the keyboard', () => {
  find('film').dispatchEvent(new MouseEvent('pointermove', { bubbles: true }));
  find('film').dispatchEvent(new KeyboardEvent('keydown', { key: 'Tab', bubbles: true }));
  expect(pressFilm('volumechange')).toEqual([]);
});

test('a video that replaces its play button gets the focus', () => {
  const film = find<HTMLVideoElement>('film');
  film.autoplay = true;
  film.dispatchEvent(new Event('loadstart'));
  expect(document.activeElement).toBe(film);
});

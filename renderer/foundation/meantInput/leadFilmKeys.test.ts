// @vitest-environment jsdom
import { beforeEach, expect, test } from 'vitest';
import { guardInput } from './guardInput';

guardInput();

const find = <Kind extends HTMLElement>(id: string) => document.getElementById(id) as Kind;

beforeEach(() => {
  document.body.innerHTML = '<textarea id="text"></textarea><video id="film" tabindex="0"></video>';
  for (const element of document.body.children) element.getClientRects = () => [{}] as unknown as DOMRectList;
});

/** One of the film's own buttons has the keys: the page sees the film have them, but hears of none. */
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
])('after a press on a film’s own button, who has written "%s" goes on with the %s', (words, place) => {
  find<HTMLTextAreaElement>('text').value = words;
  find('text').focus();
  find('text').dispatchEvent(new KeyboardEvent('keydown', { key: 'u', bubbles: true }));
  find('film').dispatchEvent(new MouseEvent('pointermove', { bubbles: true }));
  expect(pressFilm('volumechange')).toEqual([place]);
});

test('whoever has come to such a button by keys stays there', () => {
  find('film').dispatchEvent(new MouseEvent('pointermove', { bubbles: true }));
  find('film').dispatchEvent(new KeyboardEvent('keydown', { key: 'Tab', bubbles: true }));
  expect(pressFilm('volumechange')).toEqual([]);
});

test('a film that has taken the place of its button has the keys', () => {
  const film = find<HTMLVideoElement>('film');
  film.autoplay = true;
  film.dispatchEvent(new Event('loadstart'));
  expect(document.activeElement).toBe(film);
});

// @vitest-environment jsdom
import { expect, it } from 'vitest';
import { hiddenHost } from './LinkText';

const EVIL = 'https://evil.example/sign-in';

it.each([
  ['https://bank.example', EVIL, 'evil.example'],
  [<b key="b">bank.example</b>, EVIL, 'evil.example'],
  ['Go to www.bank.example/a now', 'http://10.0.0.1:8080/', '10.0.0.1:8080'],
  ['https://bank.example@evil.example/', EVIL, 'evil.example'],
  ['(bank.example),', EVIL, 'evil.example'],
  ['evil.example or bank\u200b.example', EVIL, 'evil.example'],
  ['bank.\u034fexample', EVIL, 'evil.example'],
  ['bank。example', EVIL, 'evil.example'],
  ['bank\u2024example', EVIL, 'evil.example'],
  ['bank.example', 'https://www.bank.example/a', null],
  ['https://www.bank.example/b', 'https://bank.example/', null],
  ['the plan', EVIL, null],
  ['\u202emoc.live', EVIL, 'evil.example'],
  ['lena@bank.example', 'mailto:Lena@bank.example?subject=Hi', null],
  ['Write to lena@bank.example.', 'mailto:lena@evil.example', 'lena@evil.example'],
  ['Write to us', 'mailto:lena@bank.example', null],
])('for a link with the text %s that leads to %s, returns the hidden host %s', (content, address, expected) => {
  expect(hiddenHost(content, address)).toBe(expected);
});

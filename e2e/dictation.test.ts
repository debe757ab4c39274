/*
 * Checks that dictated text stays with the chat in which the microphone was turned on. One
 * sentence is played into the sound card while `log` is open, the test then switches to `other`,
 * and the text must turn up in `log` alone.
 */
import { expect, it } from 'vitest';
import type { CompanySeed } from '../tenant/CompanySeed';
import { companies } from '../tenant/seed';
import { newSoundCard, say } from './call';
import { clickRow } from './clickRow';
import { newInstallation, startClient } from './client';
import { signIn } from './signIn';
import { newTenant } from './tenant';

const [acme] = companies as [CompanySeed];
const members = Object.keys(acme.people).slice(0, 3);
const channel = { kind: 'channel' as const, members, messages: [] };
const twoRooms = { ...acme, rooms: ['log', 'other'].map((name) => ({ ...channel, name })) };

it('adds every dictated word to the chat in which it was spoken, even if the user opens another chat', async () => {
  const tenant = await newTenant([twoRooms]);
  const card = await newSoundCard();
  const { page } = await startClient(tenant, newInstallation(), card);
  await signIn(page, tenant);
  const open = (name: string) => clickRow(page.locator('[data-chat-id]', { hasText: name }));
  const box = page.locator('#editableDiv');
  const microphone = page.getByTestId('sendbar-mic');

  await open('log');
  await microphone.click();
  await expect.poll(() => microphone.getAttribute('data-phase')).toBe('listening');
  await say(card, 'We have to decide about the budget for the new office.');
  await open('other');
  // Waits for the dictation to finish before looking at the box. Checked earlier, the box could be
  // empty merely because the words were still on their way.
  await expect.poll(() => microphone.getAttribute('data-phase')).toBe('idle');
  expect(await box.innerText()).toBe('');
  await open('log');
  await expect.poll(() => box.innerText()).toMatch(/for the new office/);
});

/*
 * Drives the client's calendar against a tenant whose company has the calendar app switched on. A
 * test signs in, opens the calendar from the navigation and works through visible labels, while
 * `tenant.control` loses, holds or fails the server's answers at chosen moments. Such a
 * disturbance has to be set up before the click that triggers the request. The small locator
 * helpers expect the calendar or its form to be open already.
 */
import type { Locator, Page } from 'playwright-core';
import { expect, it } from 'vitest';
import { companies } from '../tenant/seed';
import { newInstallation, startClient } from './client';
import { persistentEntry } from './persistentEntry';
import { homePageOf, signIn } from './signIn';
import { newTenant } from './tenant';

/**
 * The cast tells the type checker that a first company exists. Nothing checks this at run time.
 */
const [acme] = companies as [(typeof companies)[0]];
const standUp = { from: 'lena', with: ['robin'], title: 'Launch stand-up', at: '09:30', minutes: 15 };
/**
 * Copies the seed company at both levels, so the shared seed stays unchanged and the other apps
 * keep their settings.
 */
const company = { ...acme, apps: { ...acme.apps, calendar: true }, calendar: [standUp] };

const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true });
/**
 * Matches part of the name, so "Picnic" also finds an event called "Picnic with cake".
 */
const events = (page: Page, title: string) => page.getByTestId('calendar').getByRole('button', { name: title });

/** Fills in the title and the place of a new event, but doesn't save it. */
async function writeEvent(page: Page, title: string): Promise<void> {
  // The form's submit button has the same name, so this looks in the calendar and `save` looks in
  // the form.
  await page.getByTestId('calendar').getByRole('button', { name: 'Create event', exact: true }).click();
  await page.getByLabel('Title').fill(title);
  await page.getByLabel('Location').fill('Room 1');
}

const save = (page: Page, name = 'Create event') => page.locator('form').getByRole('button', { name }).click();

it('saving a calendar event creates no duplicate after a lost response, and doesn’t overwrite a colleague’s change', async () => {
  const tenant = await newTenant([company]);
  const { page } = await startClient(tenant);
  await signIn(page, tenant);
  await page.getByTestId('nav-calendar').click();

  await writeEvent(page, 'Picnic');
  // The server creates the event but answers with 502. If the client simply sent the event again
  // as a new one, there would be two picnics.
  const lost = { status: 502, isCarriedOut: true };
  tenant.control.answerNext({ path: '/api/v1/calendar/events', method: 'POST', ...lost });
  await save(page);
  await page.getByText('Event created.').waitFor();
  await expect.poll(() => events(page, 'Picnic').count()).toBe(1);

  await events(page, 'Picnic').click();
  await button(page, 'Edit event').click();
  await page.getByLabel('Title').fill('Picnic with cake');
  // This must happen after the form has opened, so that the form is still based on the event
  // before the move to Room 2.
  tenant.control.changeEvent({ title: 'Picnic', to: { location: 'Room 2' } });
  await save(page, 'Save changes');
  await page.getByText('Somebody has changed this event meanwhile.').waitFor();
  // The refused save must not throw away what the user has typed.
  expect(await page.getByLabel('Title').inputValue()).toBe('Picnic with cake');

  // The button "Keep editing" must return the keyboard focus to the event's title.
  await page.getByLabel('Title').press('End');
  await page.getByRole('dialog').getByRole('button', { name: 'Close' }).click();
  await button(page, 'Keep editing').click();
  // Types into whatever has the focus, without a click, so the text reaches the title only if the
  // focus has returned. The earlier End key makes it an addition at the end.
  await page.keyboard.type(' and tea');
  expect(await page.getByLabel('Title').inputValue()).toBe('Picnic with cake and tea');

  // The People page must open only after the user has discarded the unsaved event.
  await page.getByTestId('nav-people').click();
  await button(page, 'Keep editing').click();
  await page.keyboard.type('!');
  expect(await page.getByLabel('Title').inputValue()).toBe('Picnic with cake and tea!');
  await page.getByTestId('nav-people').click();
  await button(page, 'Discard changes').click();
  await expect.poll(() => page.getByTestId('calendar').isVisible()).toBe(false);
});

it('the calendar keeps showing its events when refreshing them fails', async () => {
  const tenant = await newTenant([company]);
  const { page } = await startClient(tenant);
  await signIn(page, tenant);
  await page.getByTestId('nav-calendar').click();
  // A locator searches again on each use, so the count further down reflects the page after the
  // failed refresh.
  const standUps = events(page, 'Launch stand-up');
  await standUps.first().waitFor();
  tenant.control.setCalendar({ failing: ['native'] });
  await button(page, 'Refresh Calendar').click();
  await button(page, 'Some sources need attention').click();
  await page.getByText('This source could not be refreshed.').waitFor();
  expect(await standUps.count()).toBeGreaterThan(0);
  tenant.control.setCalendar({ failing: [] });
  await button(page, 'Retry').click();
  // The button disappears once the source can be refreshed again.
  await expect.poll(() => button(page, 'Retry').count()).toBe(0);

  const date = page.getByLabel('Go to date');
  await date.focus();
  // Fills month, day and year in this order, without separators. The field reports the date as
  // 2027-01-15.
  await page.keyboard.type('01152027');
  expect(await date.inputValue()).toBe('2027-01-15');
});

it('the title of a long event, and an hour that has the keyboard focus, don’t stay above the visible hours', async () => {
  // Lasts from 00:30 to 12:30, so it begins far above the working hours. The daily repetition puts
  // it into the next date range too.
  const workshop = { ...standUp, title: 'Workshop', at: '00:30', minutes: 720, repeat: { every: 'day' as const } };
  const tenant = await newTenant([{ ...company, calendar: [workshop] }]);
  const { page } = await startClient(tenant);
  await signIn(page, tenant);
  await page.getByTestId('nav-calendar').click();
  await button(page, 'Next date range').click();
  const top = async (element: Locator) => (await element.boundingBox())?.y ?? 0;
  const textOf = (text: string) => page.getByTestId('calendar').getByText(text, { exact: true }).first();
  // The "All day" label marks the upper limit. Anything with a smaller y has been scrolled out of
  // the visible hours.
  const firstVisible = await top(textOf('All day'));
  await expect.poll(() => top(textOf('Workshop'))).toBeGreaterThan(firstVisible);
  // The space in the selector matters: a slot ending in " 17" doesn't match.
  await page.locator('[data-slot$=" 7"]').first().focus();
  await page.keyboard.press('ArrowUp');
  expect(await top(page.locator(':focus'))).toBeGreaterThan(firstVisible);
});

it('the hour below the pointer stays in place when all-day events appear', async () => {
  // With 20 days, the events reach into the next date range, which the test opens.
  const allDay = ['Trade fair', 'Inventory'].map((title) => ({ from: 'lena', with: ['robin'], title, days: 20 }));
  const tenant = await newTenant([{ ...company, calendar: allDay }]);
  const { page } = await startClient(tenant);
  await signIn(page, tenant);
  await page.getByTestId('nav-calendar').click();
  // Holds the answers, so that the new range first appears without its all-day events and can be
  // measured in that state.
  tenant.control.answerNext({ path: '/api/v1/calendar/range', isHeld: true, times: 9 });
  await button(page, 'Next date range').click();
  const hour = page.locator('[data-slot$=" 10"]').first();
  // Hovering may scroll the hour into view, so its position is measured afterwards.
  await hour.hover();
  const before = await hour.boundingBox();
  tenant.control.releaseAnswers();
  await events(page, 'Inventory').first().waitFor();
  expect(await hour.boundingBox()).toEqual(before);
});

it('restores an unsaved calendar event after the client was killed', async () => {
  const tenant = await newTenant([company]);
  // Both starts share this installation, so the second client finds what the first one has stored.
  const installation = newInstallation();
  const { page, program } = await startClient(tenant, installation);
  await signIn(page, tenant);
  await page.getByTestId('nav-calendar').click();
  await writeEvent(page, 'Picnic');
  // Reading the local time as UTC keeps a change to daylight saving time from altering the
  // calculated length.
  const timeOf = async (label: string) => Date.parse(`${await page.getByLabel(label).inputValue()}Z`);
  const length = async () => (await timeOf('Ends')) - (await timeOf('Starts'));
  const proposed = await length();
  await page.getByLabel('Starts').focus();
  await page.keyboard.type('01152027');
  // A new start date must move the end as well, so the length stays as proposed.
  expect([await page.getByLabel('Starts').inputValue(), await length()]).toEqual([
    expect.stringMatching(/^2027-01-15/),
    proposed,
  ]);
  // Waits until the draft has been stored with its last field. SIGKILL gives the program no chance
  // to store anything on exit.
  await expect.poll(() => persistentEntry(page, 'eventDraft:')).toContain('Room 1');
  // Listens before the kill, so that the exit can't be missed. The second start must wait for it,
  // because it uses the same installation.
  const ended = new Promise((resolve) => program.once('exit', resolve));
  program.kill('SIGKILL');
  await ended;

  const { page: next } = await startClient(tenant, installation);
  await homePageOf(next);
  await next.getByTestId('nav-calendar').click();
  // Nobody has clicked "Create event" in this client, so the form must have opened by itself with
  // the draft.
  expect(await next.getByLabel('Title').inputValue()).toBe('Picnic');
  await save(next);
  await next.getByText('Event created.').waitFor();
});

it('in a low window, the buttons of a new event don’t cover the description that the user is typing', async () => {
  const tenant = await newTenant([company]);
  const { page } = await startClient(tenant);
  await page.setViewportSize({ width: 1230, height: 655 });
  await signIn(page, tenant);
  await page.getByTestId('nav-calendar').click();
  await writeEvent(page, 'Picnic');
  // Reaches the description with the Tab key, as a click would let Playwright scroll the field
  // into view itself.
  await page.getByLabel('Invite people').press('Tab');
  await page.keyboard.type('Bring a cup');
  const description = page.getByLabel('Description');
  expect(await description.inputValue()).toBe('Bring a cup');
  const top = async (element: Locator) => (await element.boundingBox())?.y ?? 0;
  // The first 30 pixels of the description must lie above the form's footer.
  const firstLine = (await top(description)) + 30;
  expect(firstLine).toBeLessThan(await top(page.locator('form footer')));
});

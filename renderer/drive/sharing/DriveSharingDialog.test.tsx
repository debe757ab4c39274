// @vitest-environment jsdom
import { act } from 'react';
import { expect, it, vi } from 'vitest';
import { pageForTest } from '../../foundation/testing/pageForTest';
import type { DriveMembership } from '../../server/apiSchemas/drive';
import type { DrivePanelModel } from '../panel/drivePanelModel';
import { type DriveState, initialDriveState } from '../state/driveState';
import { testPanelModel } from '../testing/testPanelModel';
import { aDriveConfig, aDriveItem } from '../testing/testRecords';
import { DriveSharingDialog } from './DriveSharingDialog';

/**
 * Every action is allowed, so a disabled button in these tests has another cause than missing
 * permission.
 */
const canAll = { online: true, write: true, destructive: true, edit: true, chat: true, zip: true };
/**
 * Finds a field by its exact visible label, or else by `aria-label`, which is all that the role
 * lists of the members have. Returns null if neither exists.
 */
const find = (label: string) => {
  const named = [...document.querySelectorAll('label')].find(({ textContent }) => textContent === label);
  return (named?.control ?? document.querySelector(`[aria-label="${label}"]`)) as HTMLInputElement | null;
};
/**
 * Returns the first match in document order. Several buttons may read "Remove", so the tests use
 * the `aria-label` with the person's name to pick one.
 */
const button = (label: string) =>
  [...document.querySelectorAll('button')].find(({ textContent, ariaLabel }) =>
    [textContent, ariaLabel].includes(label),
  );
/**
 * A missing or disabled button is silently ignored, so a test must check the result of the click.
 */
const click = (label: string) => act(async () => button(label)?.click());
/**
 * Imitates typing or selecting in a way that React notices.
 */
const choose = (label: string, value: string) =>
  act(async () => {
    const control = find(label);
    const type = control instanceof HTMLSelectElement ? HTMLSelectElement : HTMLInputElement;
    // React tracks values assigned directly to the element and would then see no change in the
    // event. The setter of the prototype bypasses that tracking, so `onChange` is called.
    Object.getOwnPropertyDescriptor(type.prototype, 'value')?.set?.call(control, value);
    control?.dispatchEvent(new Event(control instanceof HTMLSelectElement ? 'change' : 'input', { bubbles: true }));
  });

/**
 * `id` and `principal_id` differ ("1" and "p1"), so the tests can tell which of them a request
 * contains.
 */
const aMember = (id: string, changes: Partial<DriveMembership> = {}): DriveMembership => ({
  id,
  principal_id: `p${id}`,
  principal_type: 'User',
  role: 'viewer',
  name: `Person ${id}`,
  ...changes,
});

/**
 * Resolves to true, so the components treat each change as successful.
 */
const access = vi.fn(async () => true);
/**
 * Clears the calls left by the previous test. The returned function can be called repeatedly to
 * draw the dialog with another state, and `changes` overrides parts of the model.
 */
function sharing(draw = pageForTest()) {
  access.mockClear();
  return (state: Partial<DriveState>, changes: Partial<DrivePanelModel> = {}) => {
    const shown = { ...initialDriveState(), config: aDriveConfig(), detail: aDriveItem('5'), ...state };
    const model = testPanelModel({ state: shown, actionAccess: canAll, access, ...changes });
    return draw(<DriveSharingDialog model={model} onNamed={() => {}} onNewRole={() => {}} />);
  };
}

it('gives the selected person access with the chosen role', async () => {
  const show = sharing();
  await show({ people: [{ id: '8', name: 'Priya' }] });
  expect(button('Add')?.disabled).toBe(true);
  await choose('Person', '8');
  await choose('Role', 'editor');
  await click('Add');
  expect(access).toHaveBeenCalledExactlyOnceWith({ kind: 'add', id: '8', role: 'editor' });
});

it('says when nobody has the typed name, but not before the search has ended', async () => {
  // Replaced with the `resolve` of the pending search, so that the test decides when the search
  // ends.
  let end = () => {};
  const searchPeople = () => new Promise<void>((resolve) => (end = resolve));
  await sharing()({}, { searchPeople });
  const text = 'No one found matching Lehna';
  await choose('Add people', 'Lehna');
  expect(document.body.textContent).not.toContain(text);
  await act(async () => end());
  expect(document.body.textContent).toContain(text);
});

it('lets the user change and remove only access that is not inherited, and asks before removing it', async () => {
  const show = sharing();
  const members = [aMember('1'), aMember('2', { inherited: true }), aMember('3', { principal_type: 'Group' })];
  await show({ members });
  // Person 1 can be changed and removed. Inherited access (2) allows neither, and a group (3) can
  // only be removed.
  expect(['1', '2', '3'].map((id) => find(`Role Person ${id}`) !== null)).toEqual([true, false, false]);
  expect(['1', '2', '3'].map((id) => button(`Remove Person ${id}`) !== undefined)).toEqual([true, false, true]);
  expect(document.body.textContent).toContain('Inherited access · Viewer');
  expect(button('Update Role Person 1')?.disabled).toBe(true);
  await choose('Role Person 1', 'manager');
  await click('Update Role Person 1');
  expect(access).toHaveBeenLastCalledWith({ kind: 'add', id: 'p1', role: 'manager' });
  await click('Remove Person 1');
  // This one call is the earlier role update: the first click on "Remove" only opens the question.
  expect(access).toHaveBeenCalledTimes(1);
  // The last button in the question confirms the removal; the one before it cancels.
  await act(async () => [...document.querySelectorAll<HTMLElement>('[role="alertdialog"] button')].at(-1)?.click());
  expect(access).toHaveBeenLastCalledWith({ kind: 'remove', id: '1' });
});

it('creates a link only if its password and expiry date follow the company’s rules', async () => {
  const show = sharing();
  await show({ config: aDriveConfig({}, { external_link_max_days: 14, external_link_require_password: true }) });
  // The required password is still empty, so the form isn't submitted.
  await click('Create link');
  await choose('Password (required)', 'secret');
  await choose('Expires in days', '30');
  await click('Create link');
  // Covers both attempts: the first lacked a password, and the second had 30 days where 14 is the
  // maximum.
  expect(access).not.toHaveBeenCalled();
  await choose('Expires in days', '2');
  await choose('Download limit (optional)', '5');
  const before = Date.now();
  await click('Create link');
  const [change] = access.mock.lastCall as unknown as [{ expires_at: string }];
  expect(change).toMatchObject({ kind: 'createLink', password: 'secret', download_limit: 5 });
  // 2 days are 48 hours. Rounding absorbs the milliseconds between `before` and the click.
  expect(Math.round((Date.parse(change.expires_at) - before) / 3_600_000)).toBe(48);
  expect(find('Password (required)')?.value).toBe('');
});

it('lets the user copy only links that still work, but revoke every link', async () => {
  const show = sharing();
  const link = { public_url: 'https://acme.example/s/1', password_required: true };
  const links = [
    { id: '1', ...link },
    { id: '2', ...link, state: 'expired' },
  ];
  // Returns two lists, for "Copy link" and then "Revoke link", telling for each link whether its
  // button is enabled.
  const states = () =>
    ['Copy link', 'Revoke link'].map((label) =>
      [...document.querySelectorAll('button')]
        .filter((each) => each.textContent === label)
        .map((each) => !each.disabled),
    );
  await show({ links });
  expect(document.body.textContent).toContain('Expires: — · Password protected');
  // The first link has no `state` and counts as live. The second has expired, so it can be revoked
  // but not copied.
  expect(states()).toEqual([
    [true, false],
    [true, true],
  ]);
  await show({ links, config: aDriveConfig({}, { external_links_enabled: false }) });
  // With external links switched off, the form is gone and nothing can be copied, but both links
  // can still be revoked.
  expect([button('Create link'), ...states()]).toEqual([undefined, [false, false], [true, true]]);
});

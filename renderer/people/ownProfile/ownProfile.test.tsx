// @vitest-environment jsdom
import { act } from 'react';
import { expect, it, vi } from 'vitest';
import { pageForTest } from '../../foundation/testing/pageForTest';
import type { OwnStatus } from '../../server/chatAdapters/records';
import { ChangeProfilePhotoModal } from './ChangeProfilePhotoModal';
import type { CropPic } from './CropPic';
import { cropSideFor, photoSideFor } from './cropGeometry';
import { resolveOwnProfile } from './resolveOwnProfile';
import { SetStatusModal } from './SetStatusModal';

/** Reports a cropped photo, in place of the cropper, which needs a real browser. */
let reportCrop: Parameters<typeof CropPic>[0]['setCroppedImageObj'];
// Vitest moves this call above the imports, so the photo dialog gets the stub instead of the real
// cropper. Each render of the stub stores the callback it was given, which lets a test report a
// crop at any moment it chooses.
vi.mock('./CropPic', () => ({
  CropPic({ setCroppedImageObj }: Parameters<typeof CropPic>[0]) {
    reportCrop = setCroppedImageObj;
    return null;
  },
}));

const nobody = { id: '', name: '', image: '' };
const bootstrap = { id: 7, name: 'Ann Lee', firstName: 'Ann', avatarUrl: 'ann.png' };

// In the last case the record has a name but no photo, so only the photo is taken from
// `bootstrap`. The first name is left out there, because it is used only while the record has no
// name.
it.each<[what: string, sources: Parameters<typeof resolveOwnProfile>[0], profile: object | null]>([
  ['no data', { record: {}, bootstrap: null, auth: nobody }, null],
  [
    'only the data from the app’s start',
    { record: null, bootstrap, auth: nobody },
    { id: 7, name: 'Ann Lee', photo: 'ann.png', userFirstName: 'Ann' },
  ],
  [
    'a record without a photo',
    { record: { id: 7, name: 'Ann L.', type: 'S' }, bootstrap, auth: nobody },
    { id: 7, name: 'Ann L.', type: 'S', photo: 'ann.png' },
  ],
])('returns the user’s profile when there is %s', (_, sources, profile) => {
  expect(resolveOwnProfile(sources)).toEqual(profile);
});

// The shortest of the width, the height and 250 wins: 408 × 300 gives 250, and 120 × 80 gives 80.
it.each([
  [{ width: 408, height: 300 }, 250],
  [{ width: 120, height: 80 }, 80],
  [{ width: 0, height: 0 }, 0],
])('for an image with the displayed size %j, crops a square of %i pixels', (shown, side) => {
  expect(cropSideFor(shown)).toBe(side);
});

// The tall image covers 45 pixels on the screen but 600 in the file, so max(45, min(250, 600))
// gives 250. The small image has only 80 pixels, and enlarging it would add no detail.
it.each([
  ['a normal image', 250, 1200, 250],
  ['a large image that is so tall that it looks tiny', 45, 600, 250],
  ['a small image', 80, 80, 80],
])('saves a sharp photo from %s', (_, shown, original, side) => {
  expect(photoSideFor(shown, original)).toBe(side);
});

const own = { emoji: '🏠', text: 'At home', expiresAt: null } as OwnStatus;
/**
 * Matches a part of the label and returns undefined if no button has it, which the tests use to
 * check that a button is absent.
 */
const button = (name: string) =>
  [...document.querySelectorAll('button')].find(({ textContent }) => textContent?.includes(name));
const field = <Field extends Element>(selector: string) => document.querySelector(selector) as Field;

it('the status dialog shows the status from the server until the user chooses another, whose text they can type at once', async () => {
  const onSave = vi.fn();
  const draw = pageForTest();
  const show = (status: OwnStatus | null) =>
    draw(
      <SetStatusModal saving={false} error={null} own={status} onSave={onSave} onClear={vi.fn()} onClose={vi.fn()} />,
    );
  const text = () => field<HTMLInputElement>('input').value;

  await show(null);
  expect([button('Save status')?.disabled, button('Clear status'), field<HTMLSelectElement>('select').value]).toEqual([
    true,
    undefined,
    'today',
  ]);
  await show(own);
  expect([text(), field<HTMLSelectElement>('select').value]).toEqual(['At home', 'never']);
  // `click()` doesn't move the focus by itself. The button is focused first, as with a real click,
  // so the next check proves that the dialog moves the focus to the text field.
  button('On a break')?.focus();
  await act(async () => button('On a break')?.click());
  expect(document.activeElement).toBe(field('input'));
  // A new status from the server arrives after the user has chosen a preset. It must not replace
  // that choice.
  await show({ ...own, text: 'Changed elsewhere' });
  expect([text(), field<HTMLSelectElement>('select').value]).toEqual(['On a break', '30_minutes']);

  await act(async () => {
    const input = field<HTMLInputElement>('input');
    // React remembers the last value that was set through the element itself. The setter of the
    // prototype bypasses this, so React sees a difference and handles the `input` event as a
    // change.
    Object.getOwnPropertyDescriptor(HTMLInputElement.prototype, 'value')?.set?.call(input, '');
    input.dispatchEvent(new Event('input', { bubbles: true }));
  });
  await act(async () => button('Save status')?.click());
  expect(onSave).toHaveBeenCalledWith({ emoji: '☕', text: '', clearAfter: '30_minutes' });
});

// The second person has a photo, but `hasDefaultImage` marks it as a generated one, so there is
// nothing to delete.
it.each([
  [{ photo: 'ann.png' }, true],
  [{ photo: 'initials.png', hasDefaultImage: true }, false],
  [{}, false],
])('for the profile %j, the photo dialog offers to delete the photo: %s', async (person, offered) => {
  await pageForTest()(
    <ChangeProfilePhotoModal person={person} onUpload={vi.fn()} onDelete={vi.fn()} onClose={vi.fn()} />,
  );
  expect(Boolean(button('Delete'))).toBe(offered);
});

it('uploads the latest crop of a profile photo if the user clicks "Save" while it is still being cropped', async () => {
  const onUpload = vi.fn();
  await pageForTest()(<ChangeProfilePhotoModal person={{}} onUpload={onUpload} onDelete={vi.fn()} onClose={vi.fn()} />);
  const chooser = field<HTMLInputElement>('input[type=file]');
  // A script can't fill a file field with a plain array, so a property on the element hides the
  // built-in `files`.
  Object.defineProperty(chooser, 'files', { value: [new File(['x'], 'me.jpg')] });
  await act(async () => chooser.dispatchEvent(new Event('change', { bubbles: true })));
  // The save button appears only after asynchronous work on the chosen file. The empty `act` lets
  // React apply pending updates before each check.
  await vi.waitFor(async () => {
    await act(async () => {});
    expect(button('Save Profile Photo')).toBeTruthy();
  });
  const [earlier, latest] = ['1', '2'].map((content) => new File([content], 'newFile.jpeg'));
  // Reporting undefined after the earlier crop means that a new crop is under way, so the earlier
  // one is outdated.
  for (const crop of [earlier, undefined]) await act(async () => reportCrop(crop));
  await act(async () => button('Save Profile Photo')?.click());
  expect(onUpload).not.toHaveBeenCalled();
  await act(async () => reportCrop(latest));
  // The click was remembered: the upload starts once the latest crop arrives, happens once and
  // never gets the earlier crop.
  expect(onUpload.mock.calls).toEqual([[latest]]);
});

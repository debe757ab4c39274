/*
 * Draws the upload toast from the views that the host sends and reports clicks on the card back to
 * it. The theme is applied once at the start and the dark class follows later changes.
 */
import type { UploadToastView } from '../../common/captureRecords';
import { clamp } from '../../common/clamp';
import type { SideWindowBridges } from '../../common/sideWindowBridges';
import { applySavedTheme } from '../foundation/sideWindows/sideWindowTheme';

const { uploadToast } = window as unknown as Pick<SideWindowBridges, 'uploadToast'>;

const element = (id: string): HTMLElement => document.getElementById(id) as HTMLElement;
const card = element('card');
const bar = element('bar');

/** The host makes this media query match the colour scheme that the user has chosen in the app. */
const dark = matchMedia('(prefers-color-scheme: dark)');
const followTheme = () => document.body.classList.toggle('client-theme--dark', dark.matches);
dark.addEventListener('change', followTheme);
followTheme();
applySavedTheme();

/**
 * Undefined hides the bar, null marks it as running without a known amount, and a number is a
 * fraction: 0.4 fills 40%, and 1.5 is limited to 100%.
 */
function drawProgress(progress: UploadToastView['progress']): void {
  bar.hidden = progress === undefined;
  bar.classList.toggle('running', progress === null);
  const done = clamp(Number(progress) || 0, 0, 1);
  element('fill').style.setProperty('--done', `${100 * done}%`);
}

uploadToast.onUpdate((view) => {
  // Tones other than success and error are shown as progress.
  card.dataset.tone = view.tone === 'success' || view.tone === 'error' ? view.tone : 'progress';
  element('title').textContent = view.title ?? '';
  element('body').textContent = view.body ?? '';
  drawProgress(view.progress);
  card.hidden = false;
});
card.addEventListener('click', () => uploadToast.click());

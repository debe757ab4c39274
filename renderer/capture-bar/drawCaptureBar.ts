/*
 * Draws the state of a recording into elements that the page already contains, found by their ids.
 * Each view arrives whole, and `drawCaptureBar` splits it by how often its parts change: sound
 * levels are written on every call, while the time, the strip of questions and warnings, and the
 * rest are compared with what was drawn last. Those last values are module variables, so the
 * module serves one bar per page. Buttons in the strip only call the `Actions` they were given;
 * the caller decides what happens. Colours come separately, through `applyLook`.
 */
import type { ShortcutPlatform } from '../../common/accelerators';
import { clamp } from '../../common/clamp';
import type { CaptureBarView, ToastTheme } from '../../common/zozuri/zozuriRecords';
import { applySavedTheme } from '../foundation/sideWindows/sideWindowTheme';

type Warning = CaptureBarView['warnings'][number];

interface Actions {
  onStop: () => void;
  onKeepRecording: () => void;
  onFix: (kind: Warning['kind']) => void;
}

/**
 * Each name is both a key of the theme and the end of a CSS property, such as `--bar-accent`.
 */
const colours = ['accent', 'accentTint', 'surface', 'text', 'muted', 'border'] as const;

/**
 * The cast hides a missing element: for an unknown id the result is null, and the caller fails
 * when it uses it.
 */
export const element = <Kind extends HTMLElement>(id: string) => document.getElementById(id) as Kind;

export function applyLook(look: ToastTheme): void {
  applySavedTheme();
  document.body.classList.toggle('client-theme--dark', look.dark === true);
  // A missing or empty colour becomes null, which removes the property, so a colour from an
  // earlier look does not remain.
  for (const name of colours) document.body.style.setProperty(`--bar-${name}`, look[name] || null);
}

function make<Name extends keyof HTMLElementTagNameMap>(name: Name, text = ''): HTMLElementTagNameMap[Name] {
  const made = document.createElement(name);
  // Set as text, not as HTML, so markup characters in a title or warning appear literally.
  made.textContent = text;
  return made;
}

function makeButton(text: string, onClick: () => void): HTMLButtonElement {
  const button = make('button', text);
  button.type = 'button';
  button.className = 'choice';
  button.addEventListener('click', onClick);
  return button;
}

/**
 * Sets the tooltip and the accessible name of an element. With a shortcut, the tooltip gets it as
 * a second line, while the accessible name stays the label alone.
 */
function name(id: string, label = '', shortcut = ''): void {
  element(id).title = shortcut ? `${label}\n${shortcut}` : label;
  element(id).setAttribute('aria-label', label);
  if (shortcut) element(id).setAttribute('aria-keyshortcuts', shortcut);
}

/** Shows the square root of the volume, because speech would hardly be visible on a linear scale. */
const drawLevel = (source: 'mic' | 'system', level: number): void =>
  element(source).style.setProperty('--level', String(Math.sqrt(clamp(level || 0, 0, 1))));

function questionRow(
  question: NonNullable<CaptureBarView['question']>,
  strings: CaptureBarView['strings'],
  { onStop, onKeepRecording }: Actions,
): HTMLElement {
  const row = make('div');
  row.className = 'notice question';
  row.setAttribute('role', 'alertdialog');
  row.setAttribute('aria-labelledby', 'question');
  const title = make('strong', question.title);
  title.id = 'question';
  const countdown = make('time', question.countdown);
  // `drawStrip` finds the countdown by this id to update it without building the row again.
  countdown.id = 'countdown';
  const text = make('p');
  text.append(question.detail, ' ', countdown);
  const stop = makeButton(strings.stopAndWrite ?? '', onStop);
  stop.classList.add('primary');
  row.append(title, text, stop, makeButton(strings.keepRecording ?? '', onKeepRecording));
  return row;
}

function warningRow({ kind, text, fix, busy }: Warning, { onFix }: Actions): HTMLElement {
  const row = make('div');
  row.className = 'notice warning';
  row.setAttribute('role', 'status');
  row.append(make('p', text));
  if (fix) {
    // The button exists only if the warning comes with a text for it. A click passes on the kind
    // of the warning, and `busy` disables the button.
    const button = makeButton(fix, () => onFix(kind));
    button.disabled = busy;
    row.append(button);
  }
  return row;
}

/**
 * What the strip shows, as JSON. The empty string equals no JSON text, so the first call always
 * draws.
 */
let drawnStrip = '';
let saidNotice: string | null = null;

/**
 * Draws the questions and warnings again only if they have changed. Otherwise, a button could be replaced while the
 * user is clicking it.
 */
function drawStrip({ question, warnings, strings }: CaptureBarView, actions: Actions): void {
  // The countdown is left out on purpose: it changes every second and would cause a redraw each
  // time. A change of `busy` in a warning does count.
  const wanted = JSON.stringify([question && [question.title, question.detail], warnings]);
  if (wanted === drawnStrip) {
    if (question) element('countdown').textContent = question.countdown;
    return;
  }
  drawnStrip = wanted;
  const rows = warnings.map((warning) => warningRow(warning, actions));
  // The question goes above all warnings.
  if (question) rows.unshift(questionRow(question, strings, actions));
  element('strip').replaceChildren(...rows);
  element('strip').hidden = rows.length === 0;
}

let drawnTime = '';
let drawnRest = '';

function drawSecond(elapsed: string, label: string): void {
  element('time').textContent = elapsed;
  element('time').setAttribute('aria-label', label);
  // Flips with each new time, so the attribute is present for every other value.
  element('bar').toggleAttribute('data-beat');
}

/** Called once a second, and about four times a second with new sound levels. Most calls only update the audio meters. */
export function drawCaptureBar(view: CaptureBarView, actions: Actions): void {
  // `rest` still contains the warnings, so `drawRest` also runs when they change and can update
  // the silent marks of the meters. The fields taken out here do not trigger it.
  const { elapsed, elapsedLabel, levels, question, ...rest } = view;
  drawLevel('mic', levels.mic);
  drawLevel('system', levels.system);
  if (elapsed !== drawnTime) drawSecond(elapsed, elapsedLabel);
  drawnTime = elapsed;
  drawStrip(view, actions);
  const wanted = JSON.stringify(rest);
  if (wanted !== drawnRest) drawRest(rest);
  drawnRest = wanted;
}

function drawRest(view: Omit<CaptureBarView, 'elapsed' | 'elapsedLabel' | 'levels' | 'question'>): void {
  const { strings, paused, warnings, notice } = view;
  const platform: ShortcutPlatform = view.platform;
  document.documentElement.lang = view.lang;
  document.title = strings.title ?? '';
  document.body.dataset.platform = platform;
  element('heading').textContent = strings.title ?? '';
  element('bar').toggleAttribute('data-paused', paused);

  element('paused').textContent = strings.paused ?? '';
  element('paused').hidden = !paused;
  name('mic', strings.micLevel);
  name('system', strings.othersLevel);
  // These names are both element ids and kinds of warning. A meter is marked silent while a
  // warning of its kind exists.
  for (const source of ['mic', 'system'])
    element(source).toggleAttribute(
      'data-silent',
      warnings.some(({ kind }) => kind === source),
    );

  element('line-label').textContent = strings.addLinePlaceholder ?? '';
  // A notice takes the place of the usual hint, which returns once the notice is null. The hint
  // stays available in the label.
  element<HTMLInputElement>('line').placeholder = notice ?? strings.addLinePlaceholder ?? '';
  // This function also runs when something else has changed, so the notice is written only if it
  // is new. Null empties the element.
  if (notice !== saidNotice) element('said').textContent = notice;
  saidNotice = notice;

  // One button serves both directions, so its label names what a click will do next.
  name('pause', paused ? strings.resume : strings.pause, strings.pauseShortcut);
  name('stop', strings.stop, strings.stopShortcut);
  name('more', strings.more);
}

import type { QuickNotePageData, QuickNoteTheme } from '../../common/quickNotes';
import type { SideWindowBridges } from '../../common/sideWindowBridges';
import { keepFieldFocus } from '../foundation/sideWindows/keepFieldFocus';
import { applySavedTheme } from '../foundation/sideWindows/sideWindowTheme';
import { clearUndoHistory } from '../foundation/utils/clearUndoHistory';

const { quickNote } = window as unknown as Partial<Pick<SideWindowBridges, 'quickNote'>>;

const element = <Kind extends HTMLElement>(id: string) => document.getElementById(id) as Kind;

function label(id: string, text = ''): void {
  element(id).title = text;
  element(id).setAttribute('aria-label', text);
}

function prompt(field: HTMLInputElement | HTMLTextAreaElement, text = ''): void {
  field.placeholder = text;
  field.setAttribute('aria-label', text);
}

function applyLook(dark: boolean, { accent }: QuickNoteTheme = {}): void {
  document.body.classList.toggle('client-theme--dark', dark === true);
  applySavedTheme();
  if (accent) document.documentElement.style.setProperty('--theme-color', accent);
}

/** This page is written without a framework, because the window must appear immediately. */
function startPage(bridge: SideWindowBridges['quickNote']): void {
  const title = element<HTMLInputElement>('title');
  const body = element<HTMLTextAreaElement>('body');
  const keep = element('keep');
  const open = element<HTMLButtonElement>('open');
  const hasText = () => Boolean(title.value.trim() || body.value.trim());
  const update = () => {
    open.disabled = !hasText();
  };

  const fill = (draft: QuickNotePageData['draft']) => {
    title.value = draft.title;
    body.value = draft.body;
    for (const field of [title, body]) clearUndoHistory(field);
    update();
  };

  bridge.onShow(({ strings, lang, platform = 'linux', dark, theme, keepOnScreen, draft }) => {
    const { heading = '' } = strings;
    document.title = heading;
    element('heading').textContent = heading;
    label('keep', strings.keepOnScreen);
    label('close', strings.close);
    prompt(title, strings.titlePlaceholder);
    prompt(body, strings.bodyPlaceholder);
    element('hint').textContent = strings.hint ?? '';
    open.textContent = strings.openInNotepad ?? '';
    if (lang) document.documentElement.lang = lang;
    document.body.dataset.platform = platform;
    applyLook(dark, theme);
    keep.setAttribute('aria-pressed', String(keepOnScreen));
    fill(draft);
    const field = hasText() ? body : title;
    field.focus();
    field.setSelectionRange(field.value.length, field.value.length);
  });
  bridge.onReset(() => fill({ title: '', body: '' }));
  bridge.onTheme(({ dark, theme }) => applyLook(dark, theme));

  for (const field of [title, body]) {
    field.addEventListener('input', () => {
      bridge.draft(title.value, body.value);
      update();
    });
  }
  title.addEventListener('keydown', (event) => {
    if (event.key !== 'Enter' || event.isComposing || event.metaKey || event.ctrlKey) return;
    event.preventDefault();
    body.focus();
  });
  title.addEventListener('paste', ({ clipboardData }) => {
    const { length } = clipboardData?.getData('text/plain') ?? '';
    // The title field would cut off a long text, so the browser inserts it below.
    if (title.value.length + length > title.maxLength) body.focus();
  });
  const close = () => bridge.close(title.value, body.value);
  document.addEventListener('keydown', (event) => {
    const withCommand = event.metaKey || event.ctrlKey;
    const isClosing = event.key === 'Escape' || (withCommand && ['enter', 'w'].includes(event.key.toLowerCase()));
    if (!isClosing || event.isComposing) return;
    event.preventDefault();
    close();
  });
  keepFieldFocus();
  element('close').addEventListener('click', close);
  keep.addEventListener('click', () => {
    const on = keep.getAttribute('aria-pressed') !== 'true';
    keep.setAttribute('aria-pressed', String(on));
    bridge.keepOnScreen(on);
  });
  open.addEventListener('click', () => {
    if (hasText()) bridge.openInNotepad(title.value, body.value);
  });
}

if (quickNote) startPage(quickNote);

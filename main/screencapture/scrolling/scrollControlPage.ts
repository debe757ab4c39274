/*
 * Builds the bar that controls a scrolling capture, with two lines of text, a main button and a
 * cancel button. The page starts in phase `ready`, and each status from `scrollControl.onStatus`
 * replaces the phase, the texts and the warning colour. A click on the main button sends `start`
 * or `stop`, depending on that phase.
 */
import type { ScrollCaptureRequest } from '../../../common/captureRecords';
import { escapeHtml } from '../../escapeHtml';
import { hostPage } from '../windows/hostPage';

/**
 * `min-width: 0` lets the text column shrink below the width of its content. Without it, a long
 * detail line, which can't wrap, would push the buttons out of the bar.
 */
const style = `
body {
  display: flex; align-items: center; gap: 8px; padding: 0 12px 0 16px; background: var(--panel); -webkit-app-region: drag;
  border: 1px solid var(--line); border-radius: 12px;
}
#texts { flex: 1; min-width: 0; font-size: 13px; line-height: 17px; }
#texts div { overflow: hidden; text-overflow: ellipsis; }
/* In some languages, the instruction for the user needs three lines. */
#text { display: -webkit-box; -webkit-box-orient: vertical; -webkit-line-clamp: 3; font-weight: 600; }
#detail { color: var(--quiet); font-variant-numeric: tabular-nums; white-space: nowrap; }
.warning #text { color: var(--warning); }
[data-phase=capturing] #main { background: var(--danger); color: var(--ink); }
[data-phase=finishing] #main { display: none; }
`;

/**
 * `textContent` inserts the status as plain text, so it needs no escaping here. `title` holds the
 * same text for when the visible one is cut off, and a status without `detail` clears the earlier
 * detail.
 */
const script = `
const [text, detail, main, cancel] = ['text', 'detail', 'main', 'cancel'].map((id) => document.getElementById(id));
let phase = 'ready';
main.addEventListener('click', () => scrollControl.action(phase === 'ready' ? 'start' : 'stop'));
cancel.addEventListener('click', (event) => leaveAfter(event, () => scrollControl.action('cancel')));
// A clicked button doesn't get the keyboard focus. Otherwise, the space key, with which the user wants to scroll, would
// press Stop.
addEventListener('mousedown', (event) => event.preventDefault());
scrollControl.onStatus((status) => {
  phase = status.phase;
  document.body.dataset.phase = phase;
  document.body.classList.toggle('warning', status.warning === true);
  if (phase !== 'ready') main.textContent = input.stop;
  text.textContent = text.title = status.text;
  detail.textContent = detail.title = status.detail ?? '';
});
`;

export function scrollControlPage({ title, start, stop, cancel }: ScrollCaptureRequest['labels']): string {
  // Only `stop` is passed to the script, because the other two labels are already in the markup.
  return hostPage({
    title,
    style,
    body: `<div id="texts" role="status"><div id="text" dir="auto"></div><div id="detail" dir="auto"></div></div>
<button id="main" class="main">${escapeHtml(start)}</button><button id="cancel">${escapeHtml(cancel)}</button>`,
    script,
    input: { stop },
  });
}

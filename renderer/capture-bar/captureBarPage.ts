import type { ShortcutPlatform } from '../../common/accelerators';
import type { SideWindowBridges } from '../../common/sideWindowBridges';
import { captureCommandOf } from '../../common/zozuri/captureKeys';
import { keepFieldFocus } from '../foundation/sideWindows/keepFieldFocus';
import { applyLook, drawCaptureBar, element } from './drawCaptureBar';
import { trackBarDrag } from './trackBarDrag';

const { captureBar } = window as unknown as Partial<Pick<SideWindowBridges, 'captureBar'>>;

/** This page is written without a framework, because the bar must appear immediately and can stay open for hours. */
function startPage(bridge: SideWindowBridges['captureBar']): void {
  const bar = element('bar');
  const field = element<HTMLInputElement>('line');
  /**
   * Typed lines that could not be added to the note. Each returns to the text field once that is empty, so that the
   * user can retry.
   */
  const returned: string[] = [];
  let platform: ShortcutPlatform = 'linux';
  let wasOver = false;

  const reportHeight = () => bridge.height(Math.ceil(bar.getBoundingClientRect().height));

  function putBack(): void {
    if (!field.value) field.value = returned.shift() ?? '';
  }

  function sendLine(): void {
    const text = field.value.replace(/\s+/g, ' ').trim();
    if (!text) return;
    field.value = '';
    bridge.addLine(text);
    putBack();
  }

  /** Ends the recording. The text in the field is sent first, because it belongs to the note of this meeting. */
  function stop(): void {
    sendLine();
    bridge.command('stop');
  }

  const actions = {
    onStop: stop,
    onKeepRecording: () => bridge.command('keep-recording'),
    onFix: bridge.fix,
  };
  bridge.onView((view) => {
    platform = view.platform;
    drawCaptureBar(view, actions);
    // Sends the unfinished line when the meeting ends. Only once, because a line that can't be added to the note
    // returns to the field.
    if (view.isOver && !wasOver) sendLine();
    wasOver = view.isOver;
  });
  bridge.onLook(applyLook);
  bridge.onLineResult(({ ok, text }) => {
    if (!ok && text) returned.push(text);
    putBack();
  });
  new ResizeObserver(reportHeight).observe(bar);

  field.addEventListener('keydown', (event) => {
    if (event.isComposing) return;
    if (event.key === 'Enter' && !event.metaKey && !event.ctrlKey && !event.altKey) {
      event.preventDefault();
      sendLine();
    } else if (event.key === 'Escape') {
      field.value = '';
      field.blur();
    }
  });
  document.body.addEventListener('keydown', (event) => {
    const command = event.isComposing ? null : captureCommandOf(event, platform);
    if (!command || event.repeat) return;
    event.preventDefault();
    if (command === 'pause') bridge.command('pause-toggle');
    else stop();
  });
  element('pause').addEventListener('click', () => bridge.command('pause-toggle'));
  element('stop').addEventListener('click', stop);
  element('more').addEventListener('click', () => bridge.command('more'));
  keepFieldFocus();
  trackBarDrag(bar, { onDrag: bridge.drag, onClick: () => bridge.command('open-note') });
}

if (captureBar) startPage(captureBar);

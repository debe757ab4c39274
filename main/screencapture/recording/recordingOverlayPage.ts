/*
 * Builds the HTML of the window in which the user starts and controls a recording. Labels and
 * icons go into the body, and the page script gets the rest as `input`. The script begins in the
 * phase "ready" with a choice of Start and Cancel, and moves once to "recording", where the bar
 * replaces the choice. It reports clicks through `recordingOverlay.action`, and receives the
 * paused state and the microphone level from the host.
 */
import type { Rectangle } from 'electron';
import { microphoneMeter } from '../../../common/microphoneMeter';
import { escapeHtml } from '../../escapeHtml';
import { hostTranslator } from '../../hostTranslator';
import { hostPage } from '../windows/hostPage';
import { stillElement, stillScript } from '../windows/screenStill';

/**
 * The part that depends on the request. Translated texts and icons are added to it before it
 * reaches the script.
 */
interface Input {
  /** The region to record, in the page's coordinates. Null for the whole display. */
  region: Rectangle | null;
  /**
   * If true, the script calls `start()` at the end of its setup, so the user never has to choose.
   */
  autoStart: boolean;
}

/**
 * Contents of a 24 by 24 SVG. They are inserted without escaping, here and by the script through
 * `innerHTML`, so only fixed markup belongs in this table.
 */
const icons = {
  stop: '<rect x="6" y="6" width="12" height="12" rx="2" fill="currentColor"/>',
  restart: '<path d="M3 12a9 9 0 1 0 3-6.7L3 8"/><path d="M3 3v5h5"/>',
  pause: '<path d="M9 5v14M15 5v14"/>',
  resume: '<path d="M7 4l13 8-13 8z" fill="currentColor"/>',
  discard: '<path d="M4 7h16M9 7V4h6v3M6 7l1 13h10l1-13M10 11v5M14 11v5"/>',
};
/**
 * Hidden from screen readers, because the button around it has its own label.
 */
const icon = (name: keyof typeof icons) => `<svg viewBox="0 0 24 24" aria-hidden="true">${icons[name]}</svg>`;

/**
 * With a region, `#dim` is laid over the region without a fill, and its huge box shadow darkens
 * everything around it. Without one, it covers the window itself. `#bar` fills the window, since
 * the window shrinks to the size of the bar, and dragging the bar moves the window. While the
 * recording is starting, `#time` hides its digits with a font size of 0 and shows a turning ring.
 */
const style = `
#still { position: fixed; inset: 0; width: 100%; height: 100%; }
#dim { position: fixed; inset: 0; background: rgb(0 0 0 / 45%); }
#dim.region { background: none; outline: 2px solid var(--mark); box-shadow: 0 0 0 200vmax rgb(0 0 0 / 45%); }
#choice {
  position: fixed; display: grid; grid-template-columns: auto auto; gap: 12px; justify-items: center; padding: 20px;
  border: 1px solid var(--line); border-radius: 12px; background: var(--panel); transform: translate(-50%, -50%);
}
#choice span { grid-column: 1 / -1; color: var(--quiet); font-size: 13px; }
#bar {
  position: fixed; inset: 0; display: flex; flex-direction: column; align-items: center; gap: 6px; padding: 14px 0 10px;
  border: 1px solid var(--line); border-radius: 16px; background: var(--panel); -webkit-app-region: drag;
}
#time { font-size: 13px; font-weight: 600; font-variant-numeric: tabular-nums; }
#time.starting { width: 16px; height: 16px; margin: 2px; border: 2px solid var(--quiet); border-top-color: transparent; border-radius: 50%; animation: turn 1s linear infinite; font-size: 0; }
@keyframes turn { to { transform: rotate(1turn); } }
#meter { display: flex; align-items: center; gap: 2px; height: 16px; margin-bottom: 4px; }
#meter i { forced-color-adjust: none; width: 2px; height: 4px; border-radius: 1px; background: #4cd48a; transition: height 90ms; }
#meter.off i { background: #68707a; }
#bar button { width: 44px; height: 44px; padding: 0; background: none; }
#bar button:hover { background: #2b2f37; }
#bar #stop { background: var(--danger); }
#bar #stop:hover { background: #dd4538; }
`;

/**
 * `microphoneMeter` is inserted as source text, so it can't use anything from outside its own
 * body. `phase` lets `start()` run only once, which also prevents a second timer. The clock adds a
 * second per tick unless paused, and waits for the first microphone level; if the host offers no
 * `onMicLevel`, it runs at once. A restart goes back to that waiting state. 125 seconds are shown
 * as 02:05. The pause button changes the page first and then reports it, while a state from the
 * host only calls `setPaused`, so nothing is sent back.
 */
const script = `${stillScript}
const [dim, choice, bar, time, meter, pause] = ['dim', 'choice', 'bar', 'time', 'meter', 'pause'].map(
  (id) => document.getElementById(id),
);
const rule = (${microphoneMeter})();
const bars = [...meter.children];
let phase = 'ready';
let seconds = 0;
let isPaused = false;
// Undefined until the first microphone level arrives, because the recording has not really begun before that.
let isRunning;
let peak = 0;

const region = input.region;
if (region) {
  dim.className = 'region';
  const { x, y, width, height } = region;
  Object.assign(dim.style, { inset: 'auto', left: x + 'px', top: y + 'px', width: width + 'px', height: height + 'px' });
}
choice.style.left = region ? region.x + region.width / 2 + 'px' : '50%';
choice.style.top = region ? region.y + region.height / 2 + 'px' : '50%';

const showTime = () => {
  time.textContent = [Math.floor(seconds / 60), seconds % 60].map((part) => String(part).padStart(2, '0')).join(':');
};
function setRunning(running) {
  isRunning = running;
  time.className = running ? '' : 'starting';
  time.title = running ? '' : input.starting;
}
const drawMeter = () => rule.heights(peak).forEach((height, index) => { bars[index].style.height = height + 'px'; });
const flatten = () => {
  peak = 0;
  meter.classList.add('off');
  drawMeter();
};
function setPaused(paused) {
  isPaused = paused;
  pause.title = paused ? input.resume : input.pause;
  pause.setAttribute('aria-label', pause.title);
  pause.innerHTML = paused ? input.resumeIcon : input.pauseIcon;
  if (paused) flatten();
}

function start() {
  if (phase !== 'ready') return;
  phase = 'recording';
  thawFrozenFrame();
  dim.hidden = choice.hidden = true;
  bar.hidden = false;
  setInterval(() => {
    if (isPaused || !isRunning) return;
    seconds += 1;
    showTime();
  }, 1000);
  recordingOverlay.action('start');
}

const onClick = (id, run) => document.getElementById(id).addEventListener('click', run);
const leaveBy = (id, leave) => onClick(id, (event) => {
  choice.hidden = true;
  leaveAfter(event, leave);
});
leaveBy('start', start);
leaveBy('cancel', () => recordingOverlay.action('cancel'));
for (const id of ['stop', 'discard']) onClick(id, (event) => leaveAfter(event, () => recordingOverlay.action(id)));
onClick('pause', () => {
  setPaused(!isPaused);
  recordingOverlay.action(isPaused ? 'pause' : 'resume');
});
onClick('restart', () => {
  seconds = 0;
  setRunning(!recordingOverlay.onMicLevel);
  showTime();
  setPaused(false);
  flatten();
  recordingOverlay.action('restart');
});
// A clicked button doesn't get the keyboard focus. Otherwise, the space key would press it again, for example when the
// user resumes the recording and then wants to show the next slide.
bar.addEventListener('mousedown', (event) => event.preventDefault());
addEventListener('keydown', (event) => {
  if (event.key === 'Escape' && phase === 'ready') recordingOverlay.action('cancel');
});

recordingOverlay.onState?.((state) => {
  if (typeof state?.isRunning === 'boolean') setPaused(!state.isRunning);
});
recordingOverlay.onMicLevel?.((level) => {
  if (!isRunning) setRunning(true);
  meter.title = level.hasMic === false ? input.noMicrophone : input.microphoneLevel;
  if (level.hasMic === false || isPaused) return flatten();
  meter.classList.remove('off');
  peak = rule.peak(level.level, peak);
  drawMeter();
});
setPaused(false);
setRunning(!recordingOverlay.onMicLevel);
if (input.autoStart) start();
else document.getElementById('start').focus({ focusVisible: false });
`;

/**
 * HTML of the overlay: first a Start button over the whole display, then a bar of controls that fills the shrunken
 * window.
 */
export function recordingOverlayPage({ region, autoStart }: Input): string {
  const text = (key: string) => hostTranslator.__(key);
  const button = (id: string, key: string, iconName: keyof typeof icons) => {
    // The label goes into two attributes, where a quotation mark in a translation would otherwise
    // end the value early.
    const label = escapeHtml(text(key));
    return `<button id="${id}" title="${label}" aria-label="${label}">${icon(iconName)}</button>`;
  };
  // A region of 1 by 300 counts as none, and the whole window is dimmed with the choice in its
  // centre. One of 2 by 2 is kept.
  const hasRegion = !!region && region.width > 1 && region.height > 1;
  // The texts in `input` aren't escaped, because the script assigns them as titles and labels, not
  // as markup. The nine `<i>` elements are the bars of the meter. The script looks one up for each
  // height that the meter rule returns, so there must be at least as many bars as heights.
  return hostPage({
    title: text('recording_bar_controls'),
    style,
    body: `${stillElement}<div id="dim"></div>
<div id="choice"><button id="start" class="main">${escapeHtml(text('capture_start'))}</button>
<button id="cancel">${escapeHtml(text('capture_cancel'))}</button><span>${escapeHtml(text('capture_escape_hint'))}</span></div>
<div id="bar" role="toolbar" aria-label="${escapeHtml(text('recording_bar_controls'))}" aria-orientation="vertical" hidden><div id="time" role="timer">00:00</div>
<div id="meter" class="off" title="${escapeHtml(text('capture_microphone_level'))}">${'<i></i>'.repeat(9)}</div>
${button('stop', 'capture_stop_and_save', 'stop')}${button('restart', 'capture_restart', 'restart')}
${button('pause', 'capture_pause', 'pause')}${button('discard', 'capture_discard', 'discard')}</div>`,
    script,
    input: {
      region: hasRegion ? region : null,
      autoStart,
      pause: text('capture_pause'),
      resume: text('capture_resume'),
      starting: text('capture_dialog_starting'),
      pauseIcon: icon('pause'),
      resumeIcon: icon('resume'),
      microphoneLevel: text('capture_microphone_level'),
      noMicrophone: text('capture_no_microphone'),
    },
  });
}

import { hasLostFocus } from '../controls/hasLostFocus';
import { isContinuedAfterClick } from './intendedTextField';

/** Events that a click on a video's built-in buttons can cause. */
const DEEDS = ['play', 'pause', 'seeking', 'volumechange', 'ratechange', 'fullscreenchange'];

/**
 * After a click on a video's built-in button, moves the focus to the text that the user was writing, or else to the
 * video. Otherwise, the page would receive no more keys, not even Escape. The page can't see the click, only its
 * effect, such as the event "play".
 */
export function refocusAfterVideoClick(): void {
  /** The element below the pointer. Null after Tab, because the user is then using the keyboard. */
  let pointed: EventTarget | null = null;
  /** The element from which the video took the focus. */
  let left: EventTarget | null = null;
  const listen = <Type extends keyof WindowEventMap>(type: Type, handle: (event: WindowEventMap[Type]) => void) =>
    window.addEventListener(type, handle, true);

  listen('pointermove', ({ target }) => {
    pointed = target;
  });
  listen('keydown', ({ key }) => {
    if (key === 'Tab') pointed = null;
  });
  listen('focusin', ({ target, relatedTarget }) => {
    if (target instanceof HTMLMediaElement) left = relatedTarget;
  });
  const lead = ({ target: film }: Event) => {
    const isAlone = film === document.fullscreenElement;
    const hasKeys = isAlone || film === document.activeElement;
    if (!(film instanceof HTMLMediaElement) || film !== pointed || !hasKeys) return;
    (!isAlone && isContinuedAfterClick(left, film) ? left : film).focus({ preventScroll: true });
  };
  for (const type of DEEDS) window.addEventListener(type, lead, true);
  // If the video has replaced the button that the user has pressed to play it, the video gets the focus.
  listen('loadstart', ({ target: film }) => {
    if (film instanceof HTMLMediaElement && film.autoplay && hasLostFocus()) film.focus({ preventScroll: true });
  });
}

import { hasLostFocus } from '../controls/hasLostFocus';
import { goesOnBeside } from './textMeant';

/** Events that are caused by a video's own buttons. */
const DEEDS = ['play', 'pause', 'seeking', 'volumechange', 'ratechange', 'fullscreenchange'];

/**
 * Moves the focus after a click on a video's own buttons: to the text that the user was writing, or else to the video.
 * Otherwise the button would keep the focus, and the page would receive no keys, not even Escape. The browser doesn't
 * report these clicks, so the page listens to their effects, such as "play".
 */
export function leadFilmKeys(): void {
  /** The element that the mouse was moved to last. Null after Tab. */
  let pointed: EventTarget | null = null;
  /** The element that had the focus before the video. */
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
    (!isAlone && goesOnBeside(left, film) ? left : film).focus({ preventScroll: true });
  };
  for (const type of DEEDS) window.addEventListener(type, lead, true);
  // If the video has replaced the button that the user has pressed to play it, the video gets the focus.
  listen('loadstart', ({ target: film }) => {
    if (film instanceof HTMLMediaElement && film.autoplay && hasLostFocus()) film.focus({ preventScroll: true });
  });
}

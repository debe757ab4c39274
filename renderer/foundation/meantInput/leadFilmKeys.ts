import { hasLostFocus } from '../controls/hasLostFocus';
import { goesOnBeside } from './textMeant';

/** What a film's own buttons do. */
const DEEDS = ['play', 'pause', 'seeking', 'volumechange', 'ratechange', 'fullscreenchange'];

/**
 * The browser tells the page nothing of a press on a film's own buttons, nor of any key after it, not even Escape. Whoever has
 * pressed one by mouse goes on with what they write, as beside any button, or else with the film itself.
 */
export function leadFilmKeys(): void {
  /** What the mouse was moved to last, unless Tab has led on since. */
  let pointed: EventTarget | null = null;
  /** What had the keys before the film. */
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
  // It has taken the place of the button that was pressed for it.
  listen('loadstart', ({ target: film }) => {
    if (film instanceof HTMLMediaElement && film.autoplay && hasLostFocus()) film.focus({ preventScroll: true });
  });
}

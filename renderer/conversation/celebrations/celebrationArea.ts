export type CelebrationArea = Pick<DOMRect, 'left' | 'top' | 'width' | 'height'>;

/**
 * Returns the area that an effect covers: the element that matches `selector`, or else the conversation, or else the
 * whole window.
 */
export function celebrationArea(selector: string): CelebrationArea {
  const panel = document.querySelector(selector) ?? document.querySelector('.chat-panel');
  if (!panel) return { left: 0, top: 0, width: window.innerWidth, height: window.innerHeight };
  const { left, top, width, height } = panel.getBoundingClientRect();
  return { left, top, width, height };
}

export type CelebrationArea = Pick<DOMRect, 'left' | 'top' | 'width' | 'height'>;

/** Where an effect plays: over its panel, else over the conversation, else over the window. */
export function celebrationArea(selector: string): CelebrationArea {
  const panel = document.querySelector(selector) ?? document.querySelector('.chat-panel');
  if (!panel) return { left: 0, top: 0, width: window.innerWidth, height: window.innerHeight };
  const { left, top, width, height } = panel.getBoundingClientRect();
  return { left, top, width, height };
}

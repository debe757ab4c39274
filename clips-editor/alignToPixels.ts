/**
 * Moves an element by less than a pixel, to the nearest whole screen pixel. Between two pixels, an image would look
 * blurred.
 */
export function alignToPixels(element: HTMLElement): void {
  element.style.translate = '';
  const { left, top } = element.getBoundingClientRect();
  const shift = (place: number) => Math.round(place * devicePixelRatio) / devicePixelRatio - place;
  element.style.translate = `${shift(left)}px ${shift(top)}px`;
}

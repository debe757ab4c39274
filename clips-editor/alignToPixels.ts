/**
 * Moves a relatively positioned element by less than a pixel, to the nearest whole screen pixel. Between two pixels, an
 * image would look blurred, and it also does if it is moved with a CSS transform.
 */
export function alignToPixels(element: HTMLElement): void {
  Object.assign(element.style, { left: '', top: '' });
  const { left, top } = element.getBoundingClientRect();
  const shift = (place: number) => Math.round(place * devicePixelRatio) / devicePixelRatio - place;
  Object.assign(element.style, { left: `${shift(left)}px`, top: `${shift(top)}px` });
}

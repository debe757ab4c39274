/** Moves an element by less than a pixel: a picture that lies between the screen's pixels is blurred by it. */
export function alignToPixels(element: HTMLElement): void {
  element.style.translate = '';
  const { left, top } = element.getBoundingClientRect();
  const shift = (place: number) => Math.round(place * devicePixelRatio) / devicePixelRatio - place;
  element.style.translate = `${shift(left)}px ${shift(top)}px`;
}

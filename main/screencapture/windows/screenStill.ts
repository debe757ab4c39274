/**
 * Shows a screenshot behind the rest of the page. The host calls `showFrozenFrame` to show it, and `thawFrozenFrame` to
 * hide it.
 */
export const stillElement = '<img id="still" alt="" decoding="sync" elementtiming="still" hidden>';

export const stillScript = `
const still = document.getElementById('still');
let isThawed = false;
window.showFrozenFrame = async (address) => {
  still.src = address;
  await still.decode();
  still.hidden = isThawed;
  // Waits until the screenshot is drawn. Otherwise, the window would appear without it for a moment.
  await new Promise((drawn) => {
    new PerformanceObserver(drawn).observe({ type: 'element', buffered: true });
    setTimeout(drawn, 500);
  });
};
window.thawFrozenFrame = () => {
  isThawed = true;
  still.hidden = true;
};
`;

/** The build puts this script next to the page. */
export const captureWorkletUrl = (): string => new URL('renderer/zozuriCaptureWorklet.js', location.href).href;

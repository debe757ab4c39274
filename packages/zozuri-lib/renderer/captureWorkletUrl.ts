/** The build puts the script of the audio thread beside the page. */
export const captureWorkletUrl = (): string => new URL('renderer/zozuriCaptureWorklet.js', location.href).href;

/** Returns the address of the script that records audio. The build puts it next to the page. */
export const captureWorkletUrl = (): string => new URL('renderer/zozuriCaptureWorklet.js', location.href).href;

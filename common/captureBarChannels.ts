/** Channels between the host and the floating bar of a meeting capture. */
export const captureBarChannels = {
  view: 'capture-bar:view',
  look: 'capture-bar:look',
  lineResult: 'capture-bar:line-result',
  addLine: 'capture-bar:add-line',
  command: 'capture-bar:command',
  fix: 'capture-bar:fix',
  drag: 'capture-bar:drag',
  height: 'capture-bar:height',
} as const;

/** Turns a stored choice into a microphone that can be opened now; the empty id means none. */
export function resolveMicrophoneChoice(choice: string, inputs: readonly { deviceId: string }[]): string {
  if (!choice) return '';
  const ids = inputs.map(({ deviceId }) => deviceId);
  // Without permission the page sees the devices, but none of their ids.
  if (ids.includes('') || ids.includes(choice)) return choice;
  return ids.includes('default') ? 'default' : (ids[0] ?? '');
}

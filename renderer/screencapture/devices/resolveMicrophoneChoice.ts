/**
 * Returns the stored microphone if it is connected, otherwise the system's default microphone or the first one. An
 * empty ID means no microphone.
 */
export function resolveMicrophoneChoice(choice: string, inputs: readonly { deviceId: string }[]): string {
  if (!choice) return '';
  const ids = inputs.map(({ deviceId }) => deviceId);
  // Without permission, the IDs of all devices are empty. It is then unknown whether the stored microphone is
  // connected, so it is used anyway.
  if (ids.includes('') || ids.includes(choice)) return choice;
  return ids.includes('default') ? 'default' : (ids[0] ?? '');
}

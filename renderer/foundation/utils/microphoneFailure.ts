const reasons: Record<string, string | undefined> = {
  NotAllowedError: 'chat_voice_mic_denied',
  SecurityError: 'chat_voice_mic_denied',
  NotFoundError: 'chat_voice_no_mic',
  OverconstrainedError: 'chat_voice_no_mic',
  NotReadableError: 'chat_voice_mic_busy',
  AbortError: 'chat_voice_mic_busy',
  unsupported: 'chat_voice_unsupported',
};

/** Returns the key of a text that explains why the microphone couldn't be opened. Undefined for unknown reasons. */
export const microphoneFailure = (failure: unknown): string | undefined =>
  reasons[(failure as Error | null)?.name ?? ''];

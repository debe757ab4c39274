const reasons: Record<string, string | undefined> = {
  NotAllowedError: 'chat_voice_mic_denied',
  SecurityError: 'chat_voice_mic_denied',
  NotFoundError: 'chat_voice_no_mic',
  OverconstrainedError: 'chat_voice_no_mic',
  NotReadableError: 'chat_voice_mic_busy',
  AbortError: 'chat_voice_mic_busy',
  unsupported: 'chat_voice_unsupported',
};

/** The text that says why no microphone has opened, where the browser tells. */
export const microphoneFailure = (failure: unknown): string | undefined =>
  reasons[(failure as Error | null)?.name ?? ''];

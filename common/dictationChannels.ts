/** Channels for dictation. A page sends the user's speech, and the host returns the text. */
export const dictationChannels = {
  start: 'dictation:start',
  audioChunk: 'dictation:audio-chunk',
  /** Ends the current sentence at once, without waiting for a pause. */
  flush: 'dictation:flush',
  end: 'dictation:end',
  state: 'dictation:state',
  transcript: 'dictation:transcript',
  hotkey: 'dictation:hotkey',
} as const;

export type DictationStart = { ok: true; alreadyActive?: true } | { ok: false; reason: string };
export type DictationState = { phase: 'ready' } | { phase: 'error'; reason: 'engine-failed' | 'idle-timeout' };

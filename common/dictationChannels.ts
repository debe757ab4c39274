/** Between a page whose person speaks into a text box and the host, which writes it down. */
export const dictationChannels = {
  start: 'dictation:start',
  audioChunk: 'dictation:audio-chunk',
  /** Ends the sentence that is being said. */
  flush: 'dictation:flush',
  end: 'dictation:end',
  state: 'dictation:state',
  transcript: 'dictation:transcript',
  hotkey: 'dictation:hotkey',
} as const;

export type DictationStart = { ok: true; alreadyActive?: true } | { ok: false; reason: string };
export type DictationState = { phase: 'ready' } | { phase: 'error'; reason: 'engine-failed' | 'idle-timeout' };

// @vitest-environment jsdom
import 'fake-indexeddb/auto';
import { expect, it, vi } from 'vitest';
import { authSliceActions } from '../auth/authSlice';
import { VoiceNoteStrip } from '../composer/strips/VoiceNoteStrip';
import { currentAccountKey } from '../composer/unsent/composerDb';
import { saveVoiceNote } from '../composer/voice/savedVoiceNote';
import * as keptTextFocus from '../foundation/inputGuard/keptTextFocus';
import { store } from '../foundation/store/store';
import { pageForTest } from '../foundation/testing/pageForTest';
import { ThreadVoiceNote } from './ThreadVoiceNote';
import type { ThreadPanel } from './threadsSlice';

// Rendering `ThreadVoiceNote` is enough to start the restore, because its effect dispatches
// `restoreVoiceNote`.
it('restores a voice note that was saved before the page was reloaded, even if no chat is open', async () => {
  localStorage.setItem('domain', 'acme');
  localStorage.setItem('UserID', '7');
  store.dispatch(authSliceActions.setCredentials({ sessionId: 't', currentUserId: 7, isLoggedIn: true }));
  // Saved with the note and expected again in the store, so the test also checks that the note
  // returns to its own thread.
  const place = { chatId: 'G5', chatName: 'Launch', roomId: 5, threadRootId: 9 };
  await saveVoiceNote({
    account: currentAccountKey() ?? '',
    place,
    audio: new Blob(['x']),
    durationMs: 1000,
    mimeType: 'a',
  });
  // jsdom doesn't implement `createObjectURL`, so a stub returns a fixed address.
  URL.createObjectURL = () => 'blob:x';
  await pageForTest()(<ThreadVoiceNote panel={{ chatId: 'G5', roomId: 5, rootServerId: 9 } as ThreadPanel} />);
  // The effect doesn't wait for the restore, so the state is polled until the note appears.
  await vi.waitFor(() => expect(store.getState().composer.voice).toMatchObject({ phase: 'recorded', ...place }));
});

it.each([
  ['recording', 'stop'],
  ['recorded', 'send'],
] as const)(
  'after a click that starts or stops a voice note (state "%s"), Stop or Send gets the keyboard focus instead of the text field',
  async (phase, button) => {
    // Simulates the case in which the text field's focus would be kept.
    vi.spyOn(keptTextFocus, 'hasKeptTextFocus').mockReturnValue(true);
    const voice = { phase, durationMs: 1000, error: null };
    const strip = (
      <VoiceNoteStrip voice={voice} previewUrl={null} onStop={vi.fn()} onCancel={vi.fn()} onSend={vi.fn()} />
    );
    // The text field has the focus before the strip appears, so the test passes only if rendering
    // the strip moves it.
    document.body.innerHTML = '<textarea></textarea>';
    document.querySelector('textarea')?.focus();
    await pageForTest()(strip);
    // For the state "recording", for example, the focused element must be `voice-note-stop`.
    expect((document.activeElement as HTMLElement).dataset.testid).toBe(`voice-note-${button}`);
  },
);

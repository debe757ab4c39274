// @vitest-environment jsdom
import { act } from 'react';
import { expect, it, vi } from 'vitest';
import { platform } from '../../foundation/platform/platform';
import { pageForTest } from '../../foundation/testing/pageForTest';
import { AskAiVoiceModal } from './AskAiVoiceModal';
import * as session from './startAskAiVoiceSession';

it('removes the error of a failed question when the user asks the next one', async () => {
  // The fake session does nothing by itself, so the test plays its part by calling the callbacks
  // that the component passed in.
  const start = vi.spyOn(session, 'startAskAiVoiceSession').mockReturnValue({ end() {} });
  await pageForTest()(<AskAiVoiceModal isOpen onClose={() => {}} onEnded={() => {}} />);
  const [, callbacks] = start.mock.calls[0] ?? [];
  const errors = () => document.querySelectorAll('[role="alert"]').length;
  await act(async () => callbacks?.onError('ask_ai_voice_query_failed'));
  expect(errors()).toBe(1);
  // Only a text with the role `user` clears the error. An answer of the assistant would leave it
  // on screen.
  await act(async () => callbacks?.onTranscript('user', 'When do we open?', false));
  expect(errors()).toBe(0);
});

it('ends the conversation when the screen is locked, because others could hear the answers', async () => {
  vi.spyOn(session, 'startAskAiVoiceSession').mockReturnValue({ end() {} });
  const on = vi.spyOn(platform.ipc, 'on');
  const onClose = vi.fn();
  await pageForTest()(<AskAiVoiceModal isOpen onClose={onClose} onEnded={() => {}} />);
  // Runs the handler that the component registered for this event. If none was registered, the
  // optional call does nothing and the expectation below fails.
  on.mock.calls.find(([event]) => event === 'screenlock')?.[1](true);
  expect(onClose).toHaveBeenCalledOnce();
});

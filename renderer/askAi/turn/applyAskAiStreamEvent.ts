/*
 * Turns each event of an answer's stream into changes of the assistant's state. Text pieces go
 * into a buffer, and any other event first flushes that buffer, so that the state changes in the
 * order in which the events arrived. Completion also reloads the threads and the pinned agent,
 * without waiting for them.
 */
import type { AppThunk } from '../../foundation/store/store';
import { loadPinnedAskAiAgentAsync } from '../loaders/loadPinnedAskAiAgentAsync';
import { loadAskAiThreadsAsync } from '../loaders/threadLoaders';
import { askAiActions } from '../state/askAiSlice';
import type { AskAiStreamEvent } from '../stream/handleAskAiStreamFrame';
import { bufferAnswerText, flushBufferedText } from './bufferAnswerText';
import { streamStatusText } from './streamStatusText';

const showStatus = (statusText: string) => askAiActions.askAiStatusChanged({ statusText });

/**
 * Only these tool events return the status to "thinking". Other tool events, apart from
 * `executing`, leave it unchanged.
 */
const TOOL_ENDS = ['completed', 'error', 'recovered'];

export const applyAskAiStreamEvent =
  (event: AskAiStreamEvent): AppThunk =>
  (dispatch) => {
    if (event.type === 'delta') {
      dispatch(bufferAnswerText(event.text));
      return;
    }
    // Must run before the switch. Otherwise an answer could be completed, cancelled or failed
    // while its last words are still in the buffer.
    dispatch(flushBufferedText());
    switch (event.type) {
      case 'answer_extras': {
        const { type: _type, ...extras } = event;
        dispatch(askAiActions.askAiAnswerExtrasReceived(extras));
        break;
      }
      case 'status':
        dispatch(showStatus(streamStatusText(event.message, event.status)));
        break;
      case 'tool':
        if (event.event === 'executing') dispatch(showStatus(streamStatusText(event.message)));
        else if (TOOL_ENDS.includes(event.event)) dispatch(showStatus('ask_ai_progress_thinking'));
        break;
      case 'complete': {
        const { answer, citations, metadata } = event;
        // Empty or absent fields are left out, so an `answer` of '' reaches the reducer as no
        // answer at all, not as an empty text.
        dispatch(
          askAiActions.askAiStreamCompleted({
            ...(answer && { answer }),
            ...(citations && { citations }),
            ...(metadata && { metadata }),
          }),
        );
        void dispatch(loadAskAiThreadsAsync());
        void dispatch(loadPinnedAskAiAgentAsync());
        break;
      }
      case 'cancelled':
        dispatch(askAiActions.askAiCancelled());
        break;
      case 'error':
        dispatch(askAiActions.askAiStreamFailed({ message: event.message }));
        break;
      case 'confirmation': {
        const { type: _type, ...confirmation } = event;
        dispatch(askAiActions.askAiConfirmationRequested(confirmation));
        // With `||`, an empty message also gets the standard text.
        dispatch(showStatus(event.message || 'ask_ai_awaiting_confirmation'));
      }
    }
  };

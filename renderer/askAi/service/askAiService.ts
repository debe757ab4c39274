import * as actions from './actionRequests';
import * as answers from './answers';
import * as chat from './chatOperations';
import * as conversations from './conversations';
import * as library from './library';
import * as savedAnswers from './savedAnswers';
import * as voice from './voice';

/**
 * Requests to the company's assistant. Each takes the session's token first; nothing is kept here. Readings give nothing
 * while the server is down, and refusals pass to the caller as the request layer tells them.
 */
export const askAiService = {
  ...conversations,
  ...answers,
  ...chat,
  ...actions,
  ...library,
  ...savedAnswers,
  ...voice,
};

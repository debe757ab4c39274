import * as actions from './actionRequests';
import * as answers from './answers';
import * as chat from './chatOperations';
import * as conversations from './conversations';
import * as library from './library';
import * as savedAnswers from './savedAnswers';
import * as voice from './voice';

/** All requests to the company's assistant. While the server is down, GET requests return undefined. */
export const askAiService = {
  ...conversations,
  ...answers,
  ...chat,
  ...actions,
  ...library,
  ...savedAnswers,
  ...voice,
};

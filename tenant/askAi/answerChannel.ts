/*
 * Connects a cable client to the answers of one conversation, which is looked up only among the
 * connected person's own. Frames reach `tell` from `begin` until `leave`, and `cancel_stream`
 * stops the running answer.
 */
import type { CableChannel } from '../cable/cableChannels';
import { cancelAnswer, listenToAnswers } from './answering';
import { assistanceOf } from './assistance';

export const answerChannel: CableChannel = ({ company, person, tell }, { conversation_id: id }) => {
  const conversation = assistanceOf(company, person).conversations.get(String(id));
  if (!conversation) return null;
  // Does nothing until `begin` replaces it, so `leave` may come first.
  let leave = () => {};
  return {
    begin() {
      leave = listenToAnswers(company, conversation, tell);
    },
    perform(action) {
      if (action === 'cancel_stream') cancelAnswer(company, conversation);
    },
    leave: () => leave(),
  };
};

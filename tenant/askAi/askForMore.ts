/*
 * Holds answers that need something more from the user before anything happens: a yes to an
 * action, or a filled-in form. Each answerer returns null when the text doesn't fit its pattern.
 * Otherwise it stores a `run` function in `confirmations` or `forms` and puts the resulting id
 * into a component of the answer. The action itself sits in `run`, so planning the answer neither
 * posts nor forgets nor remembers anything.
 */
import { sendMessage } from '../chat/changeMessages';
import { displayName } from '../chat/roomPayload';
import { roomsOf } from '../chat/rooms';
import { forget, remember } from './library';
import { confirmations, forms } from './pendingActions';
import type { Answerer, AskedQuestion, PlannedAnswer } from './planAnswer';

/**
 * `run` does the work and returns the sentence that reports the result.
 */
interface Proposal {
  message: string;
  label: string;
  destructive?: true;
  run: () => string;
}

/**
 * Stores the action together with the person who asked, then returns a prompt that carries the id
 * of the stored entry. That id is the link between the client's decision and `run`, so the two
 * must come from the same `add` call.
 */
function propose({ company, person }: AskedQuestion, { message, label, destructive, run }: Proposal): PlannedAnswer {
  const id = confirmations.add(company, { by: person, run });
  const prompt = { type: 'confirmation_prompt', confirmation_id: id, message, confirm_label: label, destructive };
  return { text: 'I can do that, if you say yes.', metadata: { ui_response: { components: [prompt] } } };
}

/** Makes the assistant ask for a confirmation before it posts in a chat or forgets what it knows about the user. */
export const askForConfirmation: Answerer = (question) => {
  const { company, person, text } = question;
  if (/\bforget everything\b/i.test(text)) {
    // The predicate accepts every entry, which is what makes this "everything".
    const run = () => {
      forget(company, person, () => true);
      return 'I have forgotten everything about you.';
    };
    return propose(question, {
      message: 'Forget all that I remember about you?',
      label: 'Forget',
      destructive: true,
      run,
    });
  }
  // Takes the quoted message and the chat name: `Send "Hi all" to #General` gives "Hi all" and
  // "General". The message may span lines and contain quotes, because the match runs to the last
  // closing quote that is followed by "in" or "to".
  const [, words, name] = /^\s*(?:post|send)\s+["“](.+)["”]\s+(?:in|to)\s+#?(.+?)\s*$/is.exec(text) ?? [];
  // Searches only the person's own rooms, by the name that this person sees and without regard to
  // case. If two rooms share a name, the first one is taken.
  const room =
    name && roomsOf(company, person).find((each) => displayName(each, person).toLowerCase() === name.toLowerCase());
  if (!words || !room) return null;
  // Keeps the room that was found now, so a later change of its name doesn't redirect the message.
  const run = () => {
    sendMessage(company, room, person, { text: words });
    return `I have sent it to ${displayName(room, person)}.`;
  };
  return propose(question, { message: `Send “${words}” to ${displayName(room, person)}?`, label: 'Send', run });
};

/**
 * The name `team` must match `values.team` in `askForProfile`, which reads the submitted values by
 * field name.
 */
const profileFields = [
  { name: 'team', label: 'Team', type: 'text', required: true, placeholder: 'Stores, north' },
  { name: 'email', label: 'Second address', type: 'email' },
  { name: 'start_date', label: 'Start date', type: 'date' },
  { name: 'hours', label: 'Hours a week', type: 'number', validation: { min: 1, max: 60 } },
  { name: 'site', label: 'Site', type: 'select', options: ['Lyon', 'Berlin', 'Porto'] },
  { name: 'answers', label: 'Answers', type: 'radio', options: ['Short', 'Detailed'], default_value: 'Short' },
  { name: 'topics', label: 'Topics', type: 'checkbox', required: true, options: ['Deliveries', 'Staff', 'Customers'] },
  { name: 'summary', label: 'A summary each morning', type: 'switch', default_value: true },
  { name: 'detail', label: 'How much detail', type: 'slider', validation: { min: 1, max: 5 }, default_value: 3 },
  { name: 'notes', label: 'Notes', type: 'textarea', help_text: 'Whatever else helps me to answer you.' },
];

/** Makes the assistant show a form in which users describe themselves. */
export const askForProfile: Answerer = ({ company, person, text }) => {
  if (!/\b(?:form|set up my profile|get to know me)\b/i.test(text)) return null;
  const run = (values: Record<string, unknown>) => {
    remember(company, person, `Works in the team ${String(values.team)}`);
    return 'Thank you, I’ll remember that.';
  };
  // Building the form also registers `run`, so each request for a form gets its own `input_id`.
  const form = {
    type: 'form_collector',
    props: {
      title: 'About your work',
      description: 'I answer better when I know it.',
      submit_mode: 'form_post',
      submit_url: `/ask_ai/playbook_input?input_id=${forms.add(company, { by: person, run })}`,
      submit_label: 'Save',
      cancel_label: 'Not now',
      fields: profileFields,
    },
  };
  const words = 'Tell me a little about your work.';
  return {
    text: words,
    metadata: { ui_response: { components: [{ type: 'markdown_block', props: { content: words } }, form] } },
  };
};

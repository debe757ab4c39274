/*
 * Chooses the React component that displays one part of an answer, by looking up its `type` in a
 * map. Each entry receives the same props: the unchecked component, its place and the actions of
 * the surrounding message. `Composite` calls back into `GenerativeUiBlock` for its children and
 * extends the place by one index per level. That place both limits the nesting and identifies
 * forms.
 */
import type { ReactNode } from 'react';
import { isPayload } from '../../server/chatAdapters/valueRules';
import type { AskAiMessageProps } from '../answer/AskAiMessage';
import type { AskAiComponent, AskAiFormOutcome } from '../records/askAiRecords';
import { AskAiChart } from './AskAiChart';
import styles from './blocks.module.css';
import { asObjects, asText } from './blockValues';
import { PlaybookForm } from './forms/PlaybookForm';
import { formKeyOf, playbookInputId } from './forms/playbookFields';
import { BlockTable } from './kinds/BlockTable';
import { Heading, KeyValueList, LinkList, MetricList, Timeline } from './kinds/lists';
import {
  Accordion,
  ErrorState,
  Notice,
  ProgressBar,
  ReasoningSummary,
  Separator,
  StatusBadge,
  WebOnly,
} from './kinds/notes';

export interface GenerativeUiActions
  extends Pick<AskAiMessageProps, 'onOpenInBrowser' | 'onOpenLink' | 'onSubmitForm' | 'onCancelForm'> {
  renderMarkdown: (text: string) => ReactNode;
  answerId?: string;
  forms?: Record<string, AskAiFormOutcome>;
}

export interface BlockProps extends GenerativeUiActions {
  component: AskAiComponent;
  /** Index of the component in the answer. "2-1" is the second child of the third component. */
  place: string;
}

/** Maximum nesting of components. Deeper nesting could overflow the stack. */
const MOST_DEPTH = 8;

/**
 * Children come from unchecked data, so an entry without a string `type` is dropped before it is
 * treated as a component.
 */
const isPart = (value: unknown): value is AskAiComponent => isPayload(value) && typeof value.type === 'string';

function Composite({ component, place, ...actions }: BlockProps) {
  // The place has one number per level, so counting them gives the depth. "2-1" is at depth 2; a
  // place with nine numbers is not rendered, which ends the recursion.
  if (place.split('-').length > MOST_DEPTH) return null;
  // The index is counted after the filter, so dropped entries do not use up a place. A child's
  // place is therefore its position among the valid children.
  return (
    <section className={`${styles.box} ${styles.parts}`}>
      <Heading title={component.title} />
      {asObjects(component.components)
        .filter(isPart)
        .map((child, index) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: the components of an answer never change their order
          <GenerativeUiBlock key={index} component={child} place={`${place}-${index}`} {...actions} />
        ))}
    </section>
  );
}

/**
 * The form key links the form to its stored outcome and is passed back on submit and cancel.
 * `Object.hasOwn` keeps a key such as "constructor" from finding an inherited property. If the
 * surrounding message gives no handler, the form gets none either.
 */
function Form({ component, place, answerId, forms = {}, onSubmitForm, onCancelForm }: BlockProps) {
  const formKey = formKeyOf(component, place);
  return (
    <PlaybookForm
      component={component}
      formKey={formKey}
      answerId={answerId}
      state={Object.hasOwn(forms, formKey) ? forms[formKey] : undefined}
      onSubmit={
        onSubmitForm &&
        ((data, text) => onSubmitForm(formKey, { inputId: playbookInputId(component) ?? undefined, data, text }))
      }
      onCancel={onCancelForm && (() => onCancelForm(formKey))}
    />
  );
}

/**
 * A map finds only the types listed here. With a plain object, a type such as "constructor" would
 * find an inherited function.
 */
const kinds = new Map<string, (props: BlockProps) => ReactNode>([
  ['chart', ({ component }) => <AskAiChart component={component} />],
  ['markdown_block', ({ component, renderMarkdown }) => renderMarkdown(asText(component.content))],
  ['notice', Notice],
  ['metric_list', MetricList],
  ['data_table', BlockTable],
  ['key_value_list', KeyValueList],
  ['status_badge', StatusBadge],
  ['progress_bar', ProgressBar],
  ['link_list', LinkList],
  ['timeline', Timeline],
  ['accordion', Accordion],
  ['separator', Separator],
  ['reasoning_summary', ReasoningSummary],
  ['report_card', Composite],
  ['composite', Composite],
  ['error_state', ErrorState],
  ['form_collector', Form],
  ['button_row', WebOnly],
  ['tabs', WebOnly],
]);

/**
 * Displays one component of an answer. Unknown types are not shown. Requests to confirm something are shown by
 * `AnswerTurn`.
 */
export function GenerativeUiBlock(props: BlockProps) {
  // The name starts with a capital letter because JSX would treat a lower-case name as an HTML
  // tag.
  const Kind = kinds.get(props.component.type);
  return Kind ? <Kind {...props} /> : null;
}

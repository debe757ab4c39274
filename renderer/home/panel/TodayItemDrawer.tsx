/*
 * Shows the selected request or focus item in a drawer and, once the selection is gone, a notice
 * with a button for the next request. The kind of the selection decides which body is drawn. The
 * current step and the typed reason belong to the parent, so the bodies only report changes
 * through callbacks. An effect after each render rescues the keyboard focus when the focused
 * element has disappeared.
 */
import { Button } from '@mantine/core';
import { useLayoutEffect, useRef } from 'react';
import { DesktopDrawer } from '../../foundation/controls/DesktopDrawer';
import { useLast } from '../../foundation/controls/useLast';
import { isFocusComingBack } from '../../foundation/inputGuard/disabledControl';
import { translator } from '../../foundation/text/translator';
import type { Verdict } from '../actions/todayActions';
import { FocusDrawerBody } from '../drawers/FocusDrawerBody';
import { RequestDrawerBody } from '../drawers/RequestDrawerBody';
import type { DecisionRequest } from '../homeSchemas';
import type { TodaySelection } from '../todayModel';
import styles from './TodayItemDrawer.module.css';
import type { TodayPanelProps } from './TodayPanel';

/** The action for which the open drawer asks for confirmation. Null when it doesn't ask. */
export type DrawerStep = Verdict | 'dismiss' | null;

interface TodayItemDrawerProps extends TodayPanelProps {
  step: DrawerStep;
  reason: string;
  setStep: (step: DrawerStep) => void;
  setReason: (reason: string) => void;
  openRow: (selection: TodaySelection, step?: DrawerStep) => void;
  /**
   * Receives the first press on a verdict, so that the parent can ask for confirmation. A
   * confirmed verdict goes to `decide` with the reason instead.
   */
  decideOrAsk: (request: DecisionRequest, verdict: Verdict, isFromDrawer: boolean) => void;
  close: () => void;
}

/** Shows the result of the user's decision about a request, with a button that opens the next request. */
function Outcome({ notice, state, openRow }: TodayItemDrawerProps & { notice: string }) {
  // `requestDecided` takes the handled row out of the list, so the first item left is the next
  // request. If the list is empty, only the notice remains.
  const next = state.attention.data?.waiting_on_you?.to_decide.items[0];
  return (
    <div className={styles.outcome}>
      <p>{notice}</p>
      {next && (
        <Button disabled={state.attention.loading} onClick={() => openRow({ kind: 'request', row: next })}>
          {translator.__('home_review_next')}
        </Button>
      )}
    </div>
  );
}

function SelectedBody(props: TodayItemDrawerProps & { selection: TodaySelection }) {
  const { selection, step, setStep, reason, setReason, online, busy, error } = props;
  // Clears the typed reason together with the question, so that the text isn't carried into a
  // later confirmation.
  const onCancel = () => {
    setStep(null);
    setReason('');
  };
  const common = { reason, online, busy, error, onReason: setReason, onCancel };
  // Only focus items can be dismissed, so for a request the step "dismiss" counts as no question.
  if (selection.kind === 'request') {
    const { row } = selection;
    return (
      <RequestDrawerBody
        {...common}
        row={row}
        step={step === 'dismiss' ? null : step}
        onPress={(verdict) => props.decideOrAsk(row, verdict, true)}
        onConfirm={(verdict) => props.decide(row, verdict, reason, true)}
      />
    );
  }
  const { row } = selection;
  return (
    <FocusDrawerBody
      {...common}
      row={row}
      dismissing={step === 'dismiss'}
      onOpen={props.open}
      onSnooze={(hours) => props.snooze(row, hours)}
      onStartDismiss={() => setStep('dismiss')}
      onConfirmDismiss={() => props.dismiss(row, reason)}
    />
  );
}

function browserButton(selection: TodaySelection | null, openBrowser: (link: string) => void) {
  if (!selection) return undefined;
  // If the link is empty, the result is undefined and the drawer gets no browser button.
  const [link, label] =
    selection.kind === 'request'
      ? [selection.row.url, 'home_view_request']
      : [selection.row.ai_home_path, 'home_open_ai_home'];
  return link ? { label: translator.__(label), open: () => openBrowser(link) } : undefined;
}

export function TodayItemDrawer(props: TodayItemDrawerProps) {
  const { active, selected, notice, close, openBrowser } = props;
  const isOpen = active && (selected !== null || notice !== null);
  // A closed drawer passes null instead of empty content, so that the last title and body can be
  // kept. The fallback `{}` covers the case that there is nothing to keep.
  const { selection, told } = useLast(isOpen ? { selection: selected, told: notice } : null) ?? {};
  const body = useRef<HTMLDivElement>(null);
  // If the pressed button has disappeared, the keyboard focus moves to the reason or to "Review next", and otherwise to
  // the drawer's title. It must not move to "Approve": the user may press Space to scroll through the next request.
  useLayoutEffect(() => {
    // The effect has no dependency list, so it runs after every render. The browser reports `body`
    // as active when the focused element was removed. Focus on any other element is left alone.
    if (!isOpen || document.activeElement !== document.body || isFocusComingBack()) return;
    const control = body.current?.querySelector<HTMLElement>(selected ? 'textarea' : 'button');
    const title = body.current?.closest('[role="dialog"]')?.querySelector('h2');
    (control ?? title)?.focus();
  });
  return (
    <DesktopDrawer
      open={isOpen}
      title={selection?.row.title ?? translator.__('home_title')}
      close={close}
      browser={browserButton(selection ?? null, openBrowser)}
      bodyRef={body}
    >
      {selection ? <SelectedBody {...props} selection={selection} /> : told && <Outcome {...props} notice={told} />}
    </DesktopDrawer>
  );
}

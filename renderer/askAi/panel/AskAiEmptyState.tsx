/*
 * Fills an empty conversation with a heading and buttons that hand a question to `onPick`, without
 * sending or storing anything itself.
 */
import { Button } from '@mantine/core';
import { Sparkles } from 'lucide-react';
import { Icon } from '../../foundation/controls/Icon';
import { translator } from '../../foundation/text/translator';
import type { AskAiHelpAgent } from '../records/askAiRecords';
import { ServerIcon } from '../ServerIcon';
import styles from './AskAiPanel.module.css';

/**
 * Of eight agents, the first six in list order get a button.
 */
const MOST_STARTERS = 6;

interface AskAiEmptyStateProps {
  /**
   * With an empty list, neither the briefing button nor the starters appear. The briefing button
   * depends on the whole list: an agent with the slug `personal` in eighth place still brings it
   * up, although it gets no starter. Names are used as React keys, so they must differ.
   */
  helpAgents: readonly AskAiHelpAgent[];
  /** Called with an example question, which is copied to the question field. */
  onPick: (question: string) => void;
}

/** Shown when the conversation has no messages yet. Offers example questions. */
export const AskAiEmptyState = ({ helpAgents, onPick }: AskAiEmptyStateProps) => (
  <div className={styles.empty}>
    <Icon icon={Sparkles} size={40} strokeWidth={1.5} />
    <h3>{translator.__('ask_ai_empty_heading')}</h3>
    <p>{translator.__('ask_ai_empty_subtext')}</p>
    {helpAgents.some(({ slug }) => slug === 'personal') && (
      <Button
        variant="light"
        leftSection={<Icon icon={Sparkles} size={16} />}
        onClick={() => onPick(translator.__('ask_ai_briefing_prompt'))}
      >
        {translator.__('ask_ai_briefing_entry')}
      </Button>
    )}
    {helpAgents.length > 0 && (
      <div className={styles.starters}>
        {helpAgents.slice(0, MOST_STARTERS).map(({ name, icon, exampleQuestions: [question = ''] }) => (
          <button key={name} type="button" onClick={() => onPick(question)}>
            <b>
              <ServerIcon name={icon} /> {name}
            </b>
            <span dir="auto">{question}</span>
          </button>
        ))}
      </div>
    )}
  </div>
);

/*
 * Draws the agents it is given and reports pointer actions. The highlighted place belongs to the
 * caller, which also handles the keys, so a pointer move only asks for a new place through
 * `onActivate`.
 */
import { useLayoutEffect, useRef } from 'react';
import { translator } from '../../foundation/text/translator';
import type { AskAiAgent } from '../records/askAiRecords';
import styles from './AskAiComposer.module.css';

interface AgentTypeaheadProps {
  id: string;
  agents: readonly AskAiAgent[];
  active: number;
  onActivate: (place: number) => void;
  onPick: (agent: AskAiAgent) => void;
}

/**
 * The question field builds the same ID for `aria-activedescendant`, so both sides must use this
 * function.
 */
export const agentOptionId = (listId: string, place: number) => `${listId}-${place}`;

/** The list of agents that match the text after the "@". The keyboard focus stays in the question field. */
export function AgentTypeahead({ id, agents, active, onActivate, onPick }: AgentTypeaheadProps) {
  const list = useRef<HTMLDivElement>(null);
  // Keys can highlight a row outside the visible part. The index works on `children` because the
  // options are the only direct children of the list.
  useLayoutEffect(() => {
    list.current?.children[active]?.scrollIntoView({ block: 'nearest' });
  }, [active]);
  return (
    <div ref={list} id={id} role="listbox" aria-label={translator.__('ask_ai_tool_agent')} className={styles.agents}>
      {agents.map((agent, place) => (
        // biome-ignore lint/a11y/useKeyWithClickEvents: the question field handles the keys
        <div
          key={agent.alias}
          id={agentOptionId(id, place)}
          role="option"
          tabIndex={-1}
          aria-selected={place === active}
          className={styles.agent}
          onMouseDown={(event) => event.preventDefault()}
          onMouseMove={() => onActivate(place)}
          onClick={() => onPick(agent)}
        >
          <span>
            <b>@{agent.alias}</b> · {agent.name}
          </span>
          {agent.description && <small>{agent.description}</small>}
        </div>
      ))}
    </div>
  );
}

/*
 * Shows the questions that depend on the kind of report: a free text for a question, and three
 * select boxes for a problem or an idea. The select boxes are built from a table, so a new one
 * needs a row there and a matching key in ReportAnswers.
 */
import { Textarea } from '@mantine/core';
import { translator } from '../foundation/text/translator';
import { ChoiceField } from './ChoiceField';
import styles from './HelpSupportForm.module.css';
import {
  audienceOptions,
  frequencyOptions,
  ideaTypeOptions,
  importanceOptions,
  problemTypes,
  type ReportAnswers,
  type ReportKind,
  type ReportOption,
  severityOptions,
} from './reportTables';

interface KindQuestionsProps {
  kind: ReportKind;
  answers: ReportAnswers;
  /**
   * Receives only the answer that changed, for example { tried: 'Restarted' }. The parent must
   * merge it with the others.
   */
  onChange: (answer: Partial<ReportAnswers>) => void;
}

type Choice = [answer: keyof ReportAnswers, labelKey: string, options: readonly ReportOption[], isAnswered?: boolean];

/**
 * The rows appear in this order. The type demands a list for each kind except 'question', so a new
 * kind doesn't compile without one. The final true marks a question that has a default answer.
 */
const choices: Record<Exclude<ReportKind, 'question'>, Choice[]> = {
  problem: [
    ['problemType', 'report_issue_type_label', problemTypes, true],
    ['severity', 'report_issue_severity_label', severityOptions],
    ['frequency', 'report_issue_frequency_label', frequencyOptions],
  ],
  idea: [
    ['ideaType', 'report_issue_idea_type_label', ideaTypeOptions],
    ['importance', 'report_issue_importance_label', importanceOptions],
    ['audience', 'report_issue_audience_label', audienceOptions],
  ],
};

export function KindQuestions({ kind, answers, onChange }: KindQuestionsProps) {
  // Returning here also narrows the type of kind, which the lookup in choices below relies on.
  if (kind === 'question') {
    return (
      <Textarea
        rows={3}
        label={translator.__('report_issue_tried_label')}
        value={answers.tried}
        onChange={(event) => onChange({ tried: event.currentTarget.value })}
      />
    );
  }
  return (
    <div className={styles.choices}>
      {choices[kind].map(([answer, labelKey, options, isAnswered]) => (
        <ChoiceField
          key={answer}
          id={`report-${answer}`}
          labelKey={labelKey}
          value={answers[answer]}
          options={options}
          isAnswered={isAnswered}
          onChange={(value) => onChange({ [answer]: value })}
        />
      ))}
    </div>
  );
}

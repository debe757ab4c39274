/**
 * The kinds of report that code can choose between.
 */
export type ReportKind = 'problem' | 'question' | 'idea';

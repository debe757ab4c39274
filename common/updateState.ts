/** The host's one update record, pushed whole to the main page after every change. */
export interface UpdateState {
  phase: string;
  held: boolean;
  [field: string]: unknown;
}

/** What the page knows of one part that the server answers alone. */
export interface SectionRecord<Data> {
  /** The last answer; it stays while the part is read again, and after a failure. */
  data: Data | null;
  loading: boolean;
  error: string | null;
  /** The reading whose answer is awaited; empty when none is. */
  request: string;
  /** 0: never answered, or to be read again. */
  updatedAt: number;
  /** Something changed while the part was read: its answer is old when it comes. */
  outdated: boolean;
  /** The server doesn't give the part to this person. */
  forbidden: boolean;
}

export const emptySection = <Data>(): SectionRecord<Data> => ({
  data: null,
  loading: false,
  error: null,
  request: '',
  updatedAt: 0,
  outdated: false,
  forbidden: false,
});

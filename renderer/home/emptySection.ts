/** A part of the Today panel that is loaded by its own request. */
export interface SectionRecord<Data> {
  /** The last loaded data. It is kept during the next request and after an error, but deleted when access is denied. */
  data: Data | null;
  loading: boolean;
  error: string | null;
  /** ID of the latest request. Responses to other requests are ignored. */
  request: string;
  /** Milliseconds since 1970. 0 when the part was never loaded or must be loaded again. */
  updatedAt: number;
  /** True when the data has changed on the server during the request. The response is then outdated. */
  outdated: boolean;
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

/** A part of Today that is loaded by its own request. */
export interface SectionRecord<Data> {
  /** The last response. It is kept while the part is being loaded again and after an error. */
  data: Data | null;
  loading: boolean;
  error: string | null;
  /** ID of the latest request. Responses to other requests are ignored. */
  request: string;
  /** Milliseconds since 1970. 0 when the part was never loaded or must be loaded again. */
  updatedAt: number;
  /** True when something has changed during the request, so that its response will be outdated. */
  outdated: boolean;
  /** True when the user has no access to this part. */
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

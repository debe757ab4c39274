/** Settings of one brand of the app. */
export interface Edition {
  /**
   * The same key under which `editions` holds this entry.
   */
  key: string;
  color: string;
  name: string;
  onlyName: string;
  companyName: string;
  url: string;
  autoSso: boolean;
  /**
   * Comes from `VITE_API_KEY`, which Vite inserts during the build, so a new value needs a new
   * build.
   */
  apiKey: string;
  configs: Record<string, unknown>;
}

const editionKeys = { VUZIRODEZ: 'vuzirodez' } as const;

export const currentEditionKey: string = editionKeys.VUZIRODEZ;

/**
 * A lookup gives undefined for a key that has no entry here.
 */
export const editions: Record<string, Edition> = {
  [editionKeys.VUZIRODEZ]: {
    key: editionKeys.VUZIRODEZ,
    color: '#000000',
    name: 'Dadizi Desktop',
    onlyName: 'VuzirOdez',
    companyName: 'VuzirOdez',
    url: '',
    autoSso: false,
    apiKey: import.meta.env.VITE_API_KEY || '',
    configs: {},
  },
};

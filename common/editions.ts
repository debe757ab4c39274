export interface Edition {
  key: string;
  color: string;
  name: string;
  onlyName: string;
  companyName: string;
  url: string;
  autoSso: boolean;
  apiKey: string;
  configs: Record<string, unknown>;
}

export const editions: Record<string, Edition> = {
  vuzirodez: {
    key: 'vuzirodez',
    color: '#000000',
    name: 'Dadizi Desktop',
    onlyName: 'VuzirOdez',
    companyName: 'VuzirOdez',
    url: '',
    autoSso: false,
    apiKey: '',
    configs: {},
  },
};

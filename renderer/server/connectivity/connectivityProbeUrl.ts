/** A small public file for checking the internet connection. Its URL is a build setting. */
export const connectivityProbeUrl: string =
  import.meta.env.VITE_CONNECTIVITY_PROBE_URL || 'https://downloads.product.example/ok.json';

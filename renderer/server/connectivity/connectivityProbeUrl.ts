/** A small public file that tells whether the internet can be reached at all; its address is a setting of the build. */
export const connectivityProbeUrl: string =
  import.meta.env.VITE_CONNECTIVITY_PROBE_URL || 'https://downloads.product.example/ok.json';

/** Version of this release, as shown in the About tab. The updater compares it with the offered version. */
export const APP_VERSION = '1.0.154';

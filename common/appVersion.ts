/** The released version; the updater, the launch record and the About tab read it here. */
export const APP_VERSION = '1.0.154';

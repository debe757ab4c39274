/** Version of this release, for the updater, the launch record and the About tab. */
export const APP_VERSION = '1.0.154';

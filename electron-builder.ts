/**
 * The installers that `npm run package` builds with electron-builder. To sign them, provide a certificate as described
 * at https://www.electron.build/code-signing.
 */
const { VITE_APP_USER_MODEL_ID, VITE_PRODUCT_DOMAIN } = process.env;
const domain = VITE_PRODUCT_DOMAIN || 'product.example';

export default {
  // The host uses the same ID. Otherwise, Windows wouldn't show its notifications.
  appId: VITE_APP_USER_MODEL_ID || 'VuzirOdez.Desktop',
  protocols: { name: 'Dadizi Desktop', schemes: ['zazizivirudivova'] },
  directories: { buildResources: 'resources', output: 'release' },
  files: ['resources/*.{ico,png}', { from: '.cache/package', to: 'dist' }],
  // Leaves out `node_modules`, because the build has already copied the code of the packages into its own files.
  beforeBuild: async () => false,
  extraMetadata: {
    author: { name: 'VuzirOdez', email: `support@${domain}` },
    homepage: `https://${domain}`,
    // The name of the desktop entry. Electron needs it to register the app for links on Linux.
    desktopName: 'vuzirodez-desktop.desktop',
  },
  // The client has its own updater.
  publish: null,

  win: {
    target: [
      { target: 'nsis', arch: 'x64' },
      { target: 'msi', arch: 'x64' },
    ],
  },
  // `resources/installer.nsh` contains more steps of this installer, for example to list the app under "Open with". The
  // MSI package has no such steps.
  nsis: {
    oneClick: true,
    deleteAppDataOnUninstall: true,
    // Leaves out what only electron-builder's own updater needs.
    packElevateHelper: false,
    differentialPackage: false,
  },
  msi: { oneClick: true, perMachine: true },

  mac: {
    target: [
      { target: 'pkg', arch: ['x64', 'arm64'] },
      { target: 'zip', arch: ['x64', 'arm64'] },
    ],
    category: 'public.app-category.productivity',
    icon: '512x512.png',
    entitlementsInherit: 'resources/entitlements.mac.plist',
    // These are only for macOS. On Windows, they would make the app the default program for these files.
    fileAssociations: [
      { name: 'Image', ext: ['png', 'jpg', 'jpeg'], role: 'Editor', rank: 'Alternate' },
      { name: 'Video', ext: ['mp4', 'webm', 'mov', 'm4v'], role: 'Editor', rank: 'Alternate' },
    ],
    extendInfo: {
      NSMicrophoneUsageDescription:
        'Dadizi Desktop uses the microphone for voice notes, dictation, and the recordings and meetings you choose to capture.',
      NSCameraUsageDescription: 'This lets you share a photo or video taken from your camera.',
      NSContactsUsageDescription: 'This lets you enable access to your contacts and uses them to invite.',
    },
  },

  linux: {
    target: 'deb',
    category: 'Office',
    icon: 'resources',
    syncDesktopName: true,
    mimeTypes: ['image/png', 'image/jpeg', 'video/mp4', 'video/webm', 'video/quicktime'],
    // The host looks for its helper programs in this folder.
    extraFiles: { from: 'native-agent/linux', to: 'software' },
  },
  deb: {
    packageCategory: 'productivity',
    // The helper programs need these packages. The client cuts screen recordings with `ffmpeg`.
    recommends: ['ffmpeg', 'pulseaudio-utils', 'python3-pocketsphinx', 'pocketsphinx-en-us'],
  },
};

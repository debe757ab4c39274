/** Linux has no privacy panel for these: a device that is there may be used. */
export const systemPreferences = {
  getMediaAccessStatus: (_device: string): 'granted' => 'granted',
  askForMediaAccess: async (_device: string): Promise<boolean> => true,
  getAnimationSettings: () => ({
    shouldRenderRichAnimation: true,
    scrollAnimationsEnabledBySystem: true,
    prefersReducedMotion: false,
  }),
  on(): void {},
};

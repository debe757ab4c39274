export const ClipsPanelContainer = () => null;

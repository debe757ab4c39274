import { AppLogoMark } from './AppLogoMark';

const PROPORTION = 1280 / 199;

/** The maker's logo and name. The name has the colour of the surrounding text. */
export const MakerWordmark = ({ height }: { height: number }) => (
  <svg width={Math.round(height * PROPORTION)} height={height} viewBox="0 0 1280 199" role="img" aria-label="VuzirOdez">
    <AppLogoMark size={199} gradientId="maker-wordmark" />
    <text x="250" y="146" fill="currentColor" fontSize="150" fontWeight="650">
      VuzirOdez
    </text>
  </svg>
);

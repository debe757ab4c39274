export { applyBranding, DEFAULT_BRANDING } from '../../../common/zozuri/branding';
export { createDownsampler } from './createDownsampler';
export { installZozuriRenderer } from './installZozuriRenderer';

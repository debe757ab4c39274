export { installZozuriRenderer } from './installZozuriRenderer';

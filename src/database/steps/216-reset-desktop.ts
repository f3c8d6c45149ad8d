export { default } from './212-reset-desktop.ts';

export { default } from './212.ts';

export { companies } from './answer.ts';

import { expect, test } from 'vitest';
import type { RowDraft } from './row.ts';
import { expectedTags, isDue, lacksTag, tagsFor, withReason, withTag } from './tags.ts';

const cause = { id_cau_r: 1, cod_r: 'LAV', des_r: 'Lavoro', tp_r: 'LA', tp_att: 'EC', tag_imp_r: 'S', tag_ris_r: 'S' } as const;
const starting = { cause } as unknown as RowDraft;
const ending = { cause, id: 5, runs: true, proof: { id_tag_imp: 21 } } as unknown as RowDraft;
const tags = [{ id_tag: 21, udid: '04A2', des: 'Pompa 3' }, { id_tag: 22, udid: '04B7', des: 'Pompa 4' }];

test('a row starts with any of the tags that belong to it, and ends with the same one', () => {
  expect(expectedTags('I', starting, tags)).toBe(tags);
  expect(expectedTags('I', ending, tags)).toEqual([tags[0]]);
  expect(expectedTags('R', ending, tags)).toEqual([]);
});

test('a job activity has no tags of installations', () => {
  const job = { dt_ini: 0, tp: 'C', arr_tag: tags, config: { ris: tags.slice(0, 1) } };
  expect([tagsFor('I', starting, job).length, tagsFor('R', starting, job).length]).toEqual([0, 1]);
  expect(tagsFor('I', starting, { ...job, tp: 'E' })).toBe(tags);
});

test('a tag is needed at the start, and at the end only if there was one at the start; a reason replaces it', () => {
  expect([lacksTag('I', starting), lacksTag('I', ending), lacksTag('R', ending), isDue('I', { ...ending, runs: false })]).toEqual([true, true, false, false]);
  expect([lacksTag('I', withTag('I', ending, 21)), lacksTag('I', withReason(ending, 'Illeggibile'))]).toEqual([false, false]);
  expect([withReason(ending, 'a').proof?.note_fi, withReason(starting, 'b').proof?.note_ini]).toEqual(['a', 'b']);
});

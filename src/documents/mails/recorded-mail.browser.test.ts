import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { open } from '#ui/stack.ts';
import { show } from '../../../test/page.ts';
import './screens/recorded-mail.ts';

test('a mail from anybody is shown without its scripts and forms', async () => {
  show();
  void open('mailDetailPanel', { mail_subj: 'Offer', mail_body: '<p>Hello <img src="x" onerror="document.title = \'taken\'"></p><form><input name="password"></form>' });
  await expect.element(page.getByText('Hello')).toBeVisible();
  expect([document.querySelectorAll('.markup :is(form, input)').length, document.querySelector('.markup img')!.getAttribute('onerror')]).toEqual([0, null]);
});

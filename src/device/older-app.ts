import { dataFolder } from './files.ts';

/** Moves the files of an older app to those of this one: on Android they lie one level deeper. */
export async function moveOlderFiles(): Promise<void> {
  for (const { name } of await dataFolder.list('files')) await dataFolder.move(`files/${name}`, name);
}

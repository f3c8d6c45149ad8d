// The addresses of stored pictures. Each file has one, so that a picture that stands in several places is read once.
import { signal, type ReadonlySignal, type Signal } from '@preact/signals-core';
import { dataFolder } from '#device/files.ts';

const addresses = new Map<string, Signal<string>>();

/** The address of a picture: `picture(watch(addressOf(path)))`. It is empty until the file is found, and changes when the picture is replaced. */
export function addressOf(path: string): ReadonlySignal<string> {
  const known = addresses.get(path);
  if (known) return known;
  const address = signal('');
  addresses.set(path, address);
  void renewAddress(path);
  return address;
}

/** Looks again for a picture that was replaced or deleted. */
export async function renewAddress(path: string): Promise<void> {
  const address = addresses.get(path);
  if (!address) return;
  URL.revokeObjectURL(address.value);
  address.value = await dataFolder.url(path).catch(() => '');
}

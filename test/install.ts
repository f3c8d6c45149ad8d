import { execFileSync, spawnSync } from 'node:child_process';

/** Installs those of these Debian packages that are missing, as root. Tests that ask for some at the same time wait for one another. */
export function install(...packages: string[]): void {
  if (packages.length === 0 || spawnSync('dpkg', ['--status', ...packages]).status === 0) return;
  if (process.getuid?.() !== 0) throw new Error(`The tests need these Debian packages: ${packages.join(' ')}`);
  const apt = (...args: string[]): unknown =>
    execFileSync('flock', ['/var/lib/dpkg/lock', 'apt-get', '-q', '-o', 'DPkg::Lock::Timeout=600', ...args], { stdio: 'inherit' });
  apt('update');
  apt('install', '-y', '--no-install-recommends', ...packages);
}

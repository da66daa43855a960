import { spawnSync } from 'node:child_process';

/** Installs a program from the system's packages, where this process may; answers whether it did. */
export function installDebianPackage(name, program, say) {
  if (process.platform !== 'linux' || process.getuid?.() !== 0) return false;
  if (spawnSync('apt-get', ['--version']).status !== 0) return false;
  say(`no ${program} found: installing the ${name} package`);
  const env = { ...process.env, DEBIAN_FRONTEND: 'noninteractive' };
  spawnSync('apt-get', ['update', '-qq'], { env, stdio: 'ignore' });
  return spawnSync('apt-get', ['install', '-y', '-qq', name], { env, stdio: 'ignore' }).status === 0;
}

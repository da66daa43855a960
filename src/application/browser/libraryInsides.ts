import { isRecord } from '../../utils/readers.ts';

/** For the few things that the automation library has no public way to do; one that is built otherwise gives undefined. */
export function member(owner: unknown, name: string): unknown {
  return isRecord(owner) ? owner[name] : undefined;
}

export function call(owner: unknown, name: string, ...asked: unknown[]): unknown {
  const method = member(owner, name);
  return typeof method === 'function' ? Reflect.apply(method, owner, asked) : undefined;
}

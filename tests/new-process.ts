import { vi } from 'vitest';
import type { Files } from '@/platform/files.types';
import type { SecureItems } from '@/platform/secure-items.types';

export type Device = Files | SecureItems;

/** What the app has a device do. */
export type Step = {
  readonly name: string | symbol;
  readonly args: readonly unknown[];
  readonly device: Device;
  run(): Promise<unknown>;
};

export const never = () => new Promise<never>(() => undefined);

function steppingThrough<T extends Device>(device: T, take: (step: Step) => Promise<unknown>): T {
  return new Proxy(device, {
    get(target, name, receiver) {
      const run: unknown = Reflect.get(target, name, receiver);
      if (typeof run !== 'function') return run;
      return (...args: readonly unknown[]) =>
        take({ name, args, device, run: async () => run.apply(target, args) });
    },
  });
}

/**
 * Lets the app's modules load anew, as in a new process. Each step on its files and secure items
 * goes through `take`, which runs it or lets it go wrong.
 */
export async function newProcess(take?: (step: Step) => Promise<unknown>): Promise<void> {
  vi.resetModules();
  vi.doUnmock('@/platform/files');
  vi.doUnmock('@/platform/secure-items');
  if (!take) return;
  const { files } = await vi.importActual<{ files: Files }>('@/platform/files');
  const { secureItems } = await vi.importActual<{ secureItems: SecureItems }>(
    '@/platform/secure-items',
  );
  vi.doMock('@/platform/files', () => ({ files: steppingThrough(files, take) }));
  vi.doMock('@/platform/secure-items', () => ({ secureItems: steppingThrough(secureItems, take) }));
}

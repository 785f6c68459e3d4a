import { useCallback, useEffect, useState } from 'react';
import { create } from 'zustand';
import type { RecoveryCodeRotation } from '@/domain/backup/code-rotation';
import type { BackupSummary } from '@/domain/server/backup-vault';
import { useBackupLock } from '@/services/backup/backup-lock';
import { hasRecoverySecret, type BackupSetup } from '@/services/backup/backup-setup';
import { loadRotation } from '@/services/backup/change-code';
import type { RestorePreview } from '@/services/backup/restore';
import { reportHandledAs } from '@/services/error-reports/reporter';
import { useBusyAction } from '@/ui/feedback/use-busy-action';
import { useUnsavedEntries } from '@/ui/forms/unsaved-entries';
import { useSchemaForm } from '@/ui/forms/use-schema-form';
import { useIsShown } from '../merging/use-is-shown';
import { CLOUD_BACKUP_FORM_DEFAULTS, cloudBackupFormSchema } from './cloud-backup-form';

/** What the screen of the cloud backup shows. */
export type BackupStep =
  | { readonly name: 'overview' }
  /** A code that nothing is backed up under yet. */
  | { readonly name: 'setup'; readonly setup: BackupSetup }
  /** The code that has taken the place of another. */
  | { readonly name: 'rotated'; readonly code: string }
  | { readonly name: 'newCode' }
  | {
      readonly name: 'backups';
      readonly backups: readonly BackupSummary[];
      /** Absent for those of this phone's own code. */
      readonly code?: string;
    }
  | { readonly name: 'preview'; readonly preview: RestorePreview };

const OVERVIEW: BackupStep = { name: 'overview' };

/** Whether the code is being changed. That goes on when the user leaves the screen. */
export const useCodeChange = create(() => ({ isRunning: false }));

/** Leads through the steps of the cloud backup screen, one action at a time. */
export function useBackupSteps() {
  const [step, setStep] = useState(OVERVIEW);
  const { control, reset } = useSchemaForm(cloudBackupFormSchema, {
    defaultValues: CLOUD_BACKUP_FORM_DEFAULTS,
  });
  const action = useBusyAction();
  const isChangingCode = useCodeChange(({ isRunning }) => isRunning);
  const busy = action.busy ?? (isChangingCode ? 'rotate' : null);
  const isShown = useIsShown();
  // No sync may merge anything while the user looks at what a merge would bring.
  useBackupLock(step.name === 'backups' || step.name === 'preview');
  // The user is writing down a code that is stored nowhere yet.
  useUnsavedEntries(step.name === 'setup');

  return {
    step,
    control,
    /** The action that runs. */
    busy,
    start(key: string, run: () => Promise<void>): void {
      if (busy === null) void action.run(key, run);
    },
    /** Without a step, the overview. What was typed is gone either way. */
    show(next: BackupStep = OVERVIEW): void {
      reset();
      setStep(next);
    },
    /** False once the user has left, while an action may still run. */
    isShown,
  };
}
export type BackupSteps = ReturnType<typeof useBackupSteps>;

const warn = (event: string, operation: string) =>
  reportHandledAs('backup', { level: 'warning', detail: { event, operation } });

/** What this phone keeps of its recovery code, read anew whenever the overview appears. */
export function useStoredCode(isOverview: boolean) {
  /** Null until it was looked up. */
  const [isSetUp, setIsSetUp] = useState<boolean | null>(null);
  const [rotation, setRotation] = useState<RecoveryCodeRotation | null>(null);
  const isChangingCode = useCodeChange(({ isRunning }) => isRunning);
  const reload = useCallback(async () => {
    await Promise.all([
      hasRecoverySecret().then(setIsSetUp, warn('recoveryCode', 'hasSecret')),
      loadRotation().then(setRotation, warn('keyRotation', 'loadRotation')),
    ]);
  }, []);
  useEffect(() => {
    if (!isOverview) return undefined;
    void reload();
    // The next step may end with a code.
    return () => setIsSetUp(null);
  }, [isChangingCode, isOverview, reload]);
  return { isSetUp, rotation, reload };
}
export type StoredCode = ReturnType<typeof useStoredCode>;

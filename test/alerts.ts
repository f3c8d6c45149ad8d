import { actionSheetController, alertController } from '@ionic/core/components';
import { vi, type MockInstance } from 'vitest';

/** Answers every message box with the button of this role, or closes it. The result knows the messages. */
export const answerAlerts = (role?: string): MockInstance<typeof alertController.create> => vi.spyOn(alertController, 'create')
  .mockResolvedValue({ present: async () => {}, onDidDismiss: async () => ({ role }) } as unknown as HTMLIonAlertElement);

/** Chooses the entry with this number in every action sheet, or cancels it. */
export const answerSheets = (place?: number): MockInstance<typeof actionSheetController.create> => vi.spyOn(actionSheetController, 'create')
  .mockResolvedValue({ present: async () => {}, onDidDismiss: async () => ({ data: place === undefined ? undefined : String(place) }) } as unknown as HTMLIonActionSheetElement);

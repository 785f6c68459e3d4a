export type PhotoPickerSource = 'camera' | 'library';

export interface PhotoPicker {
  /** Asks the user where the system wants that. */
  allowed(source: PhotoPickerSource): Promise<boolean>;
  /**
   * The address of the photo's file, null when the user took none. The file is compressed and
   * tells nothing of where it was taken; it lies in a place that the system empties.
   */
  pick(source: PhotoPickerSource): Promise<string | null>;
}

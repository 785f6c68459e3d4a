export type PhotoPickerSource = 'camera' | 'library';

export interface PhotoPicker {
  /** Asks the user where the system wants that. */
  allowed(source: PhotoPickerSource): Promise<boolean>;
  /**
   * The address of the photo's file, null when the user took none. The file is a compressed JPEG
   * and tells nothing of where it was taken; it lies in a place that the system empties.
   */
  pick(source: PhotoPickerSource): Promise<string | null>;
  /**
   * The photo of a pick whose answer nobody heard, since Android may end the app while the camera
   * covers it. To be asked once, at the next start.
   */
  leftBehind(): Promise<string | null>;
}

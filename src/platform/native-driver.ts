/** Whether the device can go on with an animation by itself while the app is busy. */
export const NATIVE_DRIVER: boolean = true;

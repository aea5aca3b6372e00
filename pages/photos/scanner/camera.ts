/** What browsers tell of a camera beyond the types that come with them. */
interface LensCapabilities extends MediaTrackCapabilities {
  torch?: boolean;
  zoom?: { min: number; max: number };
}

interface LensSettings extends MediaTrackConstraintSet {
  torch?: boolean;
  zoom?: number;
  focusMode?: string;
}

const ZOOMS = [1, 2, 3];

export const NO_CAMERA_HERE = 'This device gives no live camera here. Take a photo of the QR code instead.';

export class Camera {
  readonly hasTorch: boolean;
  /** How far the camera can zoom; null where it can't. */
  readonly zoomRange: { min: number; max: number } | null;
  readonly #track: MediaStreamTrack | undefined;

  /** Opens the camera. It fails as the browser puts it: `cameraFailure` tells that to the user. */
  static async open(): Promise<Camera> {
    const video = { facingMode: 'environment', width: { ideal: 3840 }, height: { ideal: 2160 } };
    const camera = new Camera(await navigator.mediaDevices.getUserMedia({ audio: false, video }));
    void camera.#set({ focusMode: 'continuous' });
    return camera;
  }

  private constructor(readonly stream: MediaStream) {
    this.#track = stream.getVideoTracks()[0];
    const { torch, zoom }: LensCapabilities = this.#track?.getCapabilities?.() ?? {};
    this.hasTorch = torch === true;
    this.zoomRange = zoom && zoom.max > 1 ? zoom : null;
  }

  setTorch(torch: boolean): Promise<void> {
    return this.#set({ torch });
  }

  setZoom(zoom: number): Promise<void> {
    return this.#set({ zoom });
  }

  stop(): void {
    for (const track of this.stream.getTracks()) track.stop();
  }

  /** Sets the lens; a camera that refuses is used as it is. */
  async #set(settings: LensSettings): Promise<void> {
    await this.#track?.applyConstraints({ advanced: [settings] }).catch(() => undefined);
  }
}

/** The zoom that the button goes to next. */
export function nextZoom(zoom: number, { min, max }: { min: number; max: number }): number {
  const steps = ZOOMS.filter(step => step >= min && step <= max);
  return steps[(steps.indexOf(zoom) + 1) % steps.length] ?? 1;
}

export function cameraFailure(error: unknown): string {
  const name = error instanceof Error ? error.name : '';
  if (name === 'NotAllowedError' || name === 'SecurityError') {
    return "The camera is not allowed for Zarvo. Allow it in the device's settings, or take a photo of the QR code instead.";
  }
  if (name === 'NotFoundError' || name === 'OverconstrainedError') {
    return 'No camera was found. Choose a picture of the QR code instead.';
  }
  return 'The camera could not start. Take a photo of the QR code instead.';
}

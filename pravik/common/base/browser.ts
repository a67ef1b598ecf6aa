const agent = typeof navigator === 'undefined' ? '' : navigator.userAgent;
/** A tablet may call itself a desktop computer: its touch screen tells. */
const isTabletAsDesktop = /Macintosh/.test(agent) && navigator.maxTouchPoints > 1;

/** The platform, as drawing and input code sees it. */
export const KweBrowser = {
  /** The page's zoom, by which pointer coordinates are multiplied. */
  zoom: 1,
  isIE: false,
  isChrome: /Chrome\//.test(agent) && !/Edg\//.test(agent),
  isSafari: /Safari\//.test(agent) && !/Chrome\//.test(agent),
  isMozilla: /Firefox\//.test(agent),
  isMacOs: /Mac/.test(agent),
  isAppleDevices: /iPhone|iPad|iPod/.test(agent),
  isAndroid: /Android/.test(agent),
  /** Every web view on phones and tablets of this make runs the same engine. */
  isSafariMobile: /iPhone|iPad|iPod/.test(agent) || isTabletAsDesktop,
  isWindows: /Windows/.test(agent),
  isSailfish: /Sailfish/.test(agent),
  /** The operating system and its version. */
  system:
    /Windows NT [\d.]+|Android [\d.]+|(?:iPhone OS|CPU OS|Mac OS X) [\d_.]+|Linux/
      .exec(agent)?.[0]
      .replaceAll('_', '.') ?? '',

  /** Device pixels for one pixel of the page. */
  get retinaPixelRatio(): number {
    return typeof devicePixelRatio === 'number' && devicePixelRatio > 0 ? devicePixelRatio : 1;
  },

  isCustomScalingAbove2(): boolean {
    return this.retinaPixelRatio > 2;
  },

  /** Turns page pixels into device pixels, or back. */
  convertToRetinaValue(value: number, isToDevice = false): number {
    return isToDevice ? Math.trunc(value * this.retinaPixelRatio + 0.5) : value / this.retinaPixelRatio;
  },
};

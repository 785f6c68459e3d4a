package app.velno.recentapps

import android.os.Build
import android.view.WindowManager.LayoutParams.FLAG_SECURE
import expo.modules.kotlin.functions.Queues
import expo.modules.kotlin.modules.Module
import expo.modules.kotlin.modules.ModuleDefinition

/** The app's picture in the list of recent apps, which the system takes when the user leaves. */
class RecentAppsModule : Module() {
  private var isHidden = false

  override fun definition() = ModuleDefinition {
    Name("VelnoRecentApps")

    AsyncFunction("setPictureHidden") { hidden: Boolean ->
      isHidden = hidden
      tellWindow()
    }.runOnQueue(Queues.MAIN)

    // It may be another window than the one that was told.
    OnActivityEntersForeground {
      if (isHidden) tellWindow()
    }
  }

  private fun tellWindow() {
    val activity = appContext.currentActivity ?: return
    when {
      Build.VERSION.SDK_INT >= Build.VERSION_CODES.TIRAMISU ->
        activity.setRecentsScreenshotEnabled(!isHidden)
      // Older systems know no picture of its own: this forbids screenshots too.
      isHidden -> activity.window.addFlags(FLAG_SECURE)
      else -> activity.window.clearFlags(FLAG_SECURE)
    }
  }
}
